// What a service limits in time is judged by that service's clock: the device's own may be minutes off.

/** How far the clocks of hosts are ahead of the device's, in ms. */
const offsets = new Map<string, number>();

const hostOf = (url = ""): string => (URL.canParse(url) ? new URL(url).hostname || url : url);

/**
 * `date`: the header of an answer; a browser hides it from pages of another origin, unless the service shows it.
 * `sentAt`: when the request left, by the device's clock. So a slow answer lets nothing live longer.
 */
export function recordServiceTime(url: string, date: string | null, sentAt: number): void {
  const offset = Date.parse(date ?? "") - sentAt;
  if (!Number.isNaN(offset)) offsets.set(hostOf(url), offset);
}

/** Each of these takes any address at the service, or the name of its host. */
export const isServiceTimeKnown = (url: string | undefined): boolean => offsets.has(hostOf(url));

/** To be added to the device's time; 0 as long as the service has not told its own. */
export const serviceClockOffset = (url: string | undefined): number =>
  offsets.get(hostOf(url)) ?? 0;

export const serviceNow = (url: string | undefined): number => Date.now() + serviceClockOffset(url);
