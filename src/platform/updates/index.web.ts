import { uncached } from "../uncached/index.web";
import type { Updates } from "./types";

/** The bundler names it after its content, in which the names of all later parts stand. */
const MAIN_SCRIPT = /\/_expo\/static\/js\/web\/index-\w+\.js/;

// A page gets its newest code with each load.
export const updates = {
  read: () => ({ channel: "production", pending: false }),
  onChange: () => () => undefined,
  reload: async () => location.reload(),
  isOutdated: async () => {
    const response = await fetch(location.href, uncached);
    // Not every answer is the app: the sign-in page of a Wi-Fi names no such script.
    const [served] = MAIN_SCRIPT.exec(await response.text()) ?? [];
    return served !== undefined && [...document.scripts].every(({ src }) => !src.endsWith(served));
  },
} satisfies Updates;
