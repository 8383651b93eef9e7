/**
 * Splits a service's URL into its origin and its path. The path always ends in "/", so that callers can append to it
 * ("v1/public") whether or not the URL has a path.
 */
export function getInformationURL(url: string): { baseURL: string; path: string } {
  const { protocol, host, pathname } = new URL(url);
  return { baseURL: `${protocol}//${host}`, path: pathname.replace(/\/*$/, "/") };
}

export function isValidUrl(text: string): boolean {
  if (!/^(https?|ftp):\/\/[^\s/$.?#].[^\s]*$/i.test(text)) return false;
  try {
    new URL(text);
    return true;
  } catch {
    return false;
  }
}

/** Whether no one can eavesdrop on the connection. Requests to this device itself don't need HTTPS. */
export function isSecureUrl(url: string): boolean {
  if (!URL.canParse(url)) return false;
  const { protocol, hostname } = new URL(url);
  return protocol === "https:" || (protocol === "http:" && hostname === "localhost");
}
