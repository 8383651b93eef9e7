import { uncached } from "../uncached/index.web";
import type { Updates } from "./types";

/**
 * The bundler names this script after a hash of its own code and the code that it loads later, so the name changes
 * whenever either does.
 */
const MAIN_SCRIPT = /\/_expo\/static\/js\/web\/index-\w+\.js/;

// A page gets the latest code each time it loads, so no update is ever pending.
export const updates = {
  read: () => ({ channel: "production", pending: false }),
  onChange: () => () => undefined,
  reload: async () => location.reload(),
  isOutdated: async () => {
    const response = await fetch(location.href, uncached);
    // Not every response is the app. A Wi-Fi network's sign-in page, for example, has no such script.
    const [served] = MAIN_SCRIPT.exec(await response.text()) ?? [];
    return served !== undefined && [...document.scripts].every(({ src }) => !src.endsWith(served));
  },
} satisfies Updates;
