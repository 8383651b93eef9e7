import { bn } from "@/base/amounts/decimal";
import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";
import { getOtherAssetsDisplayDecimals } from "./assetsOfNetwork";

/** What a service says of no token in particular. */
export const FALLBACK_DECIMALS = 6;

/** What a service or a store tells in base units. What can't be read counts as nothing. */
export const parseBaseUnits = (text: string | undefined): bigint =>
  /^\d+$/.test(text ?? "") ? BigInt(text!) : 0n;

/** Base units, as decimal or "0x" text, in whole coins: exact text, and "0" for what is no whole number. */
export function fromBaseUnits(
  baseUnits: string | number | bigint | undefined,
  decimals = FALLBACK_DECIMALS,
): string {
  try {
    return bn(BigInt(baseUnits ?? 0))
      .shiftedBy(-decimals)
      .toFixed();
  } catch {
    return "0";
  }
}

/** The amount of a transfer as it is shown, without sign. */
export const transferAmount = (
  { value, network }: Pick<OtherAssetsHistoryRow, "value" | "network">,
  decimals: number,
): string =>
  formatBalanceDisplay(fromBaseUnits(value, decimals), getOtherAssetsDisplayDecimals(network));
