import { ENV_CONFIG } from "@/base/config/env";
import { isSecureUrl } from "@/base/network/urls";

/** The miner shop's checkout page. Empty if none is configured. */
export const resolveMiningCheckoutUrl = (configured = "", explicit = ""): string =>
  explicit.trim() || configured.trim() || ENV_CONFIG.MINING_CHECKOUT_URL;

/** The URL's origin. Undefined if the URL isn't secure, or if it contains a user name or password. */
export function secureOriginOf(url: string): string | undefined {
  if (!isSecureUrl(url)) return undefined;
  const { origin, username, password } = new URL(url);
  return username || password ? undefined : origin;
}
