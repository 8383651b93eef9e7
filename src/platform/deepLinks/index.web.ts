// A page hands a link over in its address, "?link=..." for the one that starts the wallet or "#link=..."
// while it runs, or, from our own origin, as a message that is the link text itself.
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

/** Takes the link out of the address: a reload must not open it again, nor the history keep its keys. */
function takeLink(): string | undefined {
  const url = location.href;
  // A link that was not encoded has its own "?", "&" and "#", so it runs to the end.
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
