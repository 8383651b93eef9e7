import { useNow } from "../async/useNow";
import { serviceClockOffset } from "./serviceClock";

/** `useNow` by the clock of the service at this address. */
export function useServiceNow(
  address: string | undefined,
  until: number,
  everyMs?: number,
): number {
  const lead = serviceClockOffset(address);
  return useNow(until - lead, everyMs) + lead;
}
