// Whether an account's balances cover an order in the payment token, with the network fee paid in KELV.
import { bn } from "@/base/amounts/decimal";
import { toSubUnits, type Coins } from "@/base/amounts/kelv";
import { isUnsignedAmount } from "@/base/amounts/unsignedAmount";
import { DIVIDE_AMOUNT } from "@/base/config/constants";
import type { ServerConfig } from "@/base/config/serverConfig";
import type { NvtItem } from "./tokenClient";

/** In KELV. Undefined if the remote configuration has no valid fee. */
export function getToviGasFee(config: ServerConfig | null | undefined): Coins | undefined {
  const fee = bn(config?.defaultGasFee ?? NaN);
  const isPayable = fee.isFinite() && fee.gt(0) && fee.times(DIVIDE_AMOUNT).isInteger();
  return isPayable ? (fee.toFixed() as Coins) : undefined;
}

/** `amount` and `kelvSpendable` are in sub-units, `gasFee` is in KELV. */
export function getToviBalanceError(
  amount: unknown,
  token: Pick<NvtItem, "txMaxSpendable"> | null | undefined,
  kelvSpendable: unknown,
  gasFee: string | undefined,
): "unavailable" | "insufficient" | "insufficientGas" | undefined {
  const spendable = token?.txMaxSpendable;
  const isKnown = isUnsignedAmount(spendable) && isUnsignedAmount(kelvSpendable) && !!gasFee;
  if (!isKnown || !isUnsignedAmount(amount) || BigInt(amount) === 0n) return "unavailable";
  if (BigInt(spendable) < BigInt(amount)) return "insufficient";
  return bn(kelvSpendable).lt(toSubUnits(gasFee)) ? "insufficientGas" : undefined;
}
