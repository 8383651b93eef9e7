// What a service limits in time is judged by that service's clock: the device's own may be minutes off.

/** How far the clocks of hosts are ahead of the device's, in ms. */
const leads = new Map<string, number>();

const hostOf = (address = ""): string =>
  URL.canParse(address) ? new URL(address).hostname || address : address;

/**
 * `date`: the header of an answer; a browser hides it from pages of another origin, unless the service shows it.
 * `leftAt`: when the request left, by the device's clock. So a slow answer lets nothing live longer.
 */
export function noteServiceTime(address: string, date: string | null, leftAt: number): void {
  const lead = Date.parse(date ?? "") - leftAt;
  if (!Number.isNaN(lead)) leads.set(hostOf(address), lead);
}

/** Each of these takes any address at the service, or the name of its host. */
export const isServiceTimeKnown = (address: string | undefined): boolean =>
  leads.has(hostOf(address));

/** To be added to the device's time; 0 as long as the service has not told its own. */
export const serviceClockOffset = (address: string | undefined): number =>
  leads.get(hostOf(address)) ?? 0;

export const serviceNow = (address: string | undefined): number =>
  Date.now() + serviceClockOffset(address);
