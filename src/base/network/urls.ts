/**
 * Splits a service's address into its origin and its path. The path ends in "/" always, so that callers
 * append to it ("v1/public") whether or not the address has a path of its own.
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

/** Whether nobody on the way can read along: this machine itself needs no https. */
export function isSecureUrl(url: string): boolean {
  if (!URL.canParse(url)) return false;
  const { protocol, hostname } = new URL(url);
  return protocol === "https:" || (protocol === "http:" && hostname === "localhost");
}
