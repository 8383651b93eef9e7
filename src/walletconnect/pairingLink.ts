const PREFIX = "norvane://wc";

const decode = (text: string): string => decodeURIComponent(text.replaceAll("+", " "));

/**
 * The "wc:" pairing URI in a link that opens the wallet, or undefined if there is none. Throws if the query can't be
 * decoded.
 */
export function parsePairingLink(link: string): string | undefined {
  if (!link.startsWith(PREFIX)) return undefined;
  const query = link.slice(link.indexOf("?") + 1 || link.length);

  // Many pages insert the pairing URI without encoding its "?" and "&". Then everything after "uri=" belongs to it,
  // including its key.
  const raw = /^uri=(wc:.*\?.*)$/s.exec(query)?.[1];
  if (raw) return raw;

  const parameter = query
    .split("?", 1)[0]
    ?.split("&")
    .find((part) => part.startsWith("uri="));
  const text = decodeURIComponent(decode(parameter?.slice("uri=".length) ?? ""));
  return text.startsWith("wc:") ? text : undefined;
}
