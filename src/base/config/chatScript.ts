export type ChatScript = {
  url: string;
  /** Scheme, host and port. */
  baseOrigin: string;
  /** The last two parts of the host: what lies under it is the chat's own. */
  widgetDomain: string;
};

/** The support chat's script; undefined when there is none, or when it would come unprotected. */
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
