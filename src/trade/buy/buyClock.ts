import type { NetworkMode } from "@/base/config/networkModes";
import { serviceNow } from "@/base/http/serviceClock";
import { getBuyKelvBaseURL } from "@/base/network/endpoints";

/** The buy service's time, which decides when an order expires. */
export const buyServiceNow = (networkMode: NetworkMode): number =>
  serviceNow(getBuyKelvBaseURL(networkMode));
