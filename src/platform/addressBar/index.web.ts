import type { AddressBar } from "./types";

let shown: string | undefined;

function write() {
  if (location.pathname !== shown) history.replaceState(history.state, "", shown);
}

export const addressBar = {
  path: () => location.pathname,
  show: (path) => {
    // The browser brings back the address of the entry that it goes to.
    if (shown === undefined) window.addEventListener("popstate", write);
    shown = path;
    write();
  },
} satisfies AddressBar;
