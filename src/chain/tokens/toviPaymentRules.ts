// Rules for orders in the payment token. That's TOVI, the dollar token, which the server's configuration calls DOLV.
import { isUnsignedAmount } from "@/base/amounts/unsignedAmount";
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/base/config/networkModes";
import type { ServerConfig } from "@/base/config/serverConfig";

type Config = ServerConfig | null | undefined;

/** Empty if the remote configuration names none, and on networks that the user has added. */
export function getToviPaymentIdentifier(networkMode: NetworkMode, config: Config): string {
  const identifiers: Partial<Record<NetworkMode, string>> = {
    [DEFAULT_NETWORK_MODE.MAIN_NET]: config?.DOLV_IDENTIFIER_MAINNET,
    [DEFAULT_NETWORK_MODE.TEST_NET_2]: config?.DOLV_IDENTIFIER_TESTNET2,
  };
  const identifier = Object.hasOwn(identifiers, networkMode) ? identifiers[networkMode] : undefined;
  return /^[0-9a-f]{64}$/i.test(identifier ?? "") ? identifier! : "";
}

/** For a payment whose fee is paid in the token as well. All amounts are in its sub-units. */
export function getToviNvtGasBalanceError(
  amount: unknown,
  spendable: unknown,
  fee: unknown,
): "unavailable" | "insufficient" | undefined {
  const isValid = isUnsignedAmount(amount) && isUnsignedAmount(spendable) && isUnsignedAmount(fee);
  if (!isValid || BigInt(amount) === 0n) return "unavailable";
  return BigInt(spendable) < BigInt(amount) + BigInt(fee) ? "insufficient" : undefined;
}
