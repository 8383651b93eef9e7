import { ENV_CONFIG } from "@/base/config/env";
import { isSecureUrl } from "@/base/network/urls";

/** The miner shop's checkout page; empty where nobody has named one. */
export const resolveMiningCheckoutUrl = (configured = "", explicit = ""): string =>
  explicit.trim() || configured.trim() || ENV_CONFIG.MINING_CHECKOUT_URL;

/** An address whose host and way are all that count: no login stands in it. */
export function secureOriginOf(url: string): string | undefined {
  if (!isSecureUrl(url)) return undefined;
  const { origin, username, password } = new URL(url);
  return username || password ? undefined : origin;
}
