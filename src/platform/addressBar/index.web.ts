import type { AddressBar } from "./types";

let shown: string | undefined;

function write() {
  if (location.pathname !== shown) history.replaceState(history.state, "", shown);
}

export const addressBar = {
  path: () => location.pathname,
  show: (path) => {
    // Going back or forward brings back an old path, so the current one must be written again.
    if (shown === undefined) window.addEventListener("popstate", write);
    shown = path;
    write();
  },
} satisfies AddressBar;
