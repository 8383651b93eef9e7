// Other pages pass a link in the wallet's address: "?link=..." to start the wallet, "#link=..." while it's running.
// Pages of our own origin can also send a message that consists of the link.
import type { DeepLinks } from "./types";

const SCHEME = "norvane://";
const listeners = new Set<(link: string) => void>();
let launch: { link: string | undefined } | undefined;

function decode(text: string): string {
  try {
    return decodeURIComponent(text.replaceAll("+", " "));
  } catch {
    return "";
  }
}

/** Removes the link from the address, so that a reload doesn't open it again and its keys don't stay in the history. */
function takeLink(): string | undefined {
  const url = location.href;
  // A link that isn't encoded can contain "?", "&", and "#", so it extends to the end of the address.
  const found = /([?&#])link=(norvane:\/\/.*)$/.exec(url) ?? /([?&#])link=([^&#]*)/.exec(url);
  if (!found) return undefined;
  const [whole, mark = "", text = ""] = found;
  const rest = url.slice(found.index + whole.length).replace(/^&/, mark);
  history.replaceState(history.state, "", url.slice(0, found.index) + rest);
  const link = text.startsWith(SCHEME) ? text : decode(text);
  return link.startsWith(SCHEME) ? link : undefined;
}

const notifyListeners = (link: string | undefined) => {
  if (link !== undefined) for (const listener of listeners) listener(link);
};
const fromHash = () => notifyListeners(takeLink());
const fromMessage = ({ origin, data }: MessageEvent<unknown>) => {
  if (origin === location.origin && typeof data === "string" && data.startsWith(SCHEME))
    notifyListeners(data);
};

export const deepLinks = {
  launchLink: async () => (launch ??= { link: takeLink() }).link,
  onLink: (listener) => {
    if (listeners.size === 0) {
      window.addEventListener("hashchange", fromHash);
      window.addEventListener("message", fromMessage);
    }
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
      if (listeners.size > 0) return;
      window.removeEventListener("hashchange", fromHash);
      window.removeEventListener("message", fromMessage);
    };
  },
} satisfies DeepLinks;
