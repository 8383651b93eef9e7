import { useNow } from "../async/useNow";
import { serviceClockOffset } from "./serviceClock";

/** Like `useNow`, but by the clock of the service at this URL. */
export function useServiceNow(url: string | undefined, until: number, everyMs?: number): number {
  const offset = serviceClockOffset(url);
  return useNow(until - offset, everyMs) + offset;
}
