// Time limits set by a service are checked against that service's clock, since the device's may be minutes off.

/** How many ms each host's clock is ahead of the device's. */
const offsets = new Map<string, number>();

const hostOf = (url = ""): string => (URL.canParse(url) ? new URL(url).hostname || url : url);

/**
 * `date`: the response's header. A browser hides it from pages of other origins, unless the service exposes it.
 * `sentAt`: when the request was sent, by the device's clock. Since the offset is counted from then, a slow response
 * can only make things expire too early, never too late.
 */
export function recordServiceTime(url: string, date: string | null, sentAt: number): void {
  const offset = Date.parse(date ?? "") - sentAt;
  if (!Number.isNaN(offset)) offsets.set(hostOf(url), offset);
}

/** Like the functions below, accepts any URL of the service, or just its host name. */
export const isServiceTimeKnown = (url: string | undefined): boolean => offsets.has(hostOf(url));

/** Add this to the device's time. 0 until the service has reported its own. */
export const serviceClockOffset = (url: string | undefined): number =>
  offsets.get(hostOf(url)) ?? 0;

export const serviceNow = (url: string | undefined): number => Date.now() + serviceClockOffset(url);
