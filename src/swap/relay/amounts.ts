import { truncateWalletAddress } from "@/base/addresses/addresses";
import { bn } from "@/base/amounts/decimal";
import { amountFormatted } from "@/base/amounts/formatNumber";
import type { SwapGaslessDetail } from "./gaslessDetail";
import type { SwapOrder } from "./order";
import { findSupportedAsset, type SwapSupportedAsset } from "./terms";

export const NO_AMOUNT = "—";

type Amount = string | number | bigint | undefined;

/**
 * Converts base units to the amount that users see. `context` names the screen in the log if the relay sends an invalid
 * amount.
 */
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

export function resolveSwapGaslessTokenDecimals({
  order,
  gasless,
  supportedAssets = [],
}: {
  order: SwapOrder | undefined;
  gasless: SwapGaslessDetail | undefined;
  supportedAssets?: readonly SwapSupportedAsset[];
}): number | undefined {
  const { token_decimals: decimals = -1 } = gasless ?? {};
  if (Number.isInteger(decimals) && decimals >= 0) return decimals;
  return order && findSupportedAsset(supportedAssets, order)?.decimals;
}

/** In the token's base units, as the relay sends them. */
export type SwapGaslessAmounts = {
  decimals?: number;
  payment?: string | number;
  fee?: string | number;
  total?: string | number;
};

/** Undefined for an order whose network fee isn't paid through the relay's forwarder. */
export function getSwapGaslessDisplayAmounts(
  order: SwapOrder | undefined,
  gasless: SwapGaslessDetail | undefined,
  fallbackDecimals: number | undefined,
): SwapGaslessAmounts | undefined {
  const isPaidSo = [undefined, "usdt", "usdc"].includes(order?.gas_payment_method);
  if (!order || !gasless || !isPaidSo) return undefined;
  return {
    decimals: gasless.token_decimals ?? fallbackDecimals,
    payment: gasless.net_amount || order.amount_in,
    fee: gasless.fee,
    total: gasless.total_amount,
  };
}

const KEPT_AT_END = 4;

/** Shortens an address or an order's ID to its start and end. */
export function shortAddress(address = ""): string {
  const kept = address.startsWith("0x") ? 6 : 10;
  return truncateWalletAddress(address, kept, KEPT_AT_END, "...", kept + KEPT_AT_END);
}
