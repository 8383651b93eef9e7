const PREFIX = "norvane://wc";

const decode = (text: string): string => decodeURIComponent(text.replaceAll("+", " "));

/**
 * The "wc:" pairing text of a link that opens the wallet, or nothing when the link holds none. Throws when
 * its query can't be decoded.
 */
export function parsePairingLink(link: string): string | undefined {
  if (!link.startsWith(PREFIX)) return undefined;
  const query = link.slice(link.indexOf("?") + 1 || link.length);

  // Many pages put the pairing text in as it is. Its own "?" and "&" then stand in the link: everything
  // behind "uri=" belongs to it, its key included.
  const raw = /^uri=(wc:.*\?.*)$/s.exec(query)?.[1];
  if (raw) return raw;

  const parameter = query
    .split("?", 1)[0]
    ?.split("&")
    .find((part) => part.startsWith("uri="));
  const text = decodeURIComponent(decode(parameter?.slice("uri=".length) ?? ""));
  return text.startsWith("wc:") ? text : undefined;
}
