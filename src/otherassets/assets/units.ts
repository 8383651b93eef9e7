import { bn } from "@/base/amounts/decimal";
import { formatBalanceDisplay } from "@/base/amounts/formatNumber";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";
import { getOtherAssetsDisplayDecimals } from "./assetsOfNetwork";

/** For tokens whose decimals are unknown. */
export const FALLBACK_DECIMALS = 6;

/** Parses base units from a service or a store. Anything but digits counts as 0. */
export const parseBaseUnits = (text: string | undefined): bigint =>
  /^\d+$/.test(text ?? "") ? BigInt(text!) : 0n;

/**
 * Converts base units to whole coins without rounding. Strings can be decimal or "0x" hex. Anything that isn't a whole
 * number becomes "0".
 */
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

/** A transfer's amount as shown to the user, without a sign. */
export const transferAmount = (
  { value, network }: Pick<OtherAssetsHistoryRow, "value" | "network">,
  decimals: number,
): string =>
  formatBalanceDisplay(fromBaseUnits(value, decimals), getOtherAssetsDisplayDecimals(network));
