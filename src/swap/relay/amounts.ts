import { truncateWalletAddress } from "@/base/addresses/addresses";
import { bn } from "@/base/amounts/decimal";
import { amountFormatted } from "@/base/amounts/formatNumber";

export const NO_AMOUNT = "—";

type Amount = string | number | bigint | undefined;

/** In whole coins. `context` names the screen in the log, where the relay's amount makes no sense. */
export function formatSwapSmallestUnitAmount(
  amount: Amount,
  decimals: number | undefined,
  context: "status" | "progress",
): string {
  if (amount === undefined || amount === "" || decimals === undefined) return NO_AMOUNT;
  const units = bn(amount);
  if (!units.isInteger()) {
    console.warn(`[swap:${context}] Invalid amount payload`);
    return NO_AMOUNT;
  }
  return amountFormatted(units.shiftedBy(-decimals), decimals, "floor");
}

export function formatSwapSmallestUnitAmountWithSymbol(
  amount: Amount,
  decimals: number | undefined,
  symbol: string,
  context: "status" | "progress",
): string {
  const text = formatSwapSmallestUnitAmount(amount, decimals, context);
  return text === NO_AMOUNT ? text : `${text} ${symbol}`;
}

const KEPT_AT_END = 4;

/** The start and the end of an address or an order's id. */
export function shortAddress(address = ""): string {
  const kept = address.startsWith("0x") ? 6 : 10;
  return truncateWalletAddress(address, kept, KEPT_AT_END, "...", kept + KEPT_AT_END);
}
