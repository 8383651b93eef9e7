export type ChatScript = {
  url: string;
  /** Scheme, host, and port. */
  baseOrigin: string;
  /** The last two parts of the host. All pages on this domain belong to the chat. */
  widgetDomain: string;
};

/** The support chat's script. Undefined if there's none, or if the connection to it wouldn't be secure. */
export function parseChatScript(scriptUrl: string | undefined): ChatScript | undefined {
  if (!scriptUrl || !URL.canParse(scriptUrl)) return undefined;
  const { protocol, host, hostname } = new URL(scriptUrl);
  if (protocol !== "https:" && !(protocol === "http:" && hostname === "localhost"))
    return undefined;
  const isIp = /^[\d.]+$|^\[/.test(hostname);
  return {
    url: scriptUrl,
    baseOrigin: `${protocol}//${host}`,
    widgetDomain: isIp ? hostname : hostname.split(".").slice(-2).join("."),
  };
}
