import type { NetworkMode } from "@/base/config/networkModes";
import { serviceNow } from "@/base/http/serviceClock";
import { getBuyKelvBaseURL } from "@/base/network/endpoints";

/** By this clock an order runs out. */
export const buyServiceNow = (networkMode: NetworkMode): number =>
  serviceNow(getBuyKelvBaseURL(networkMode));
