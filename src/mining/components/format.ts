import { truncateWalletAddress } from "@/base/addresses/addresses";
import { bn, type Decimal, type DecimalInput } from "@/base/amounts/decimal";
import { groupDigits } from "@/base/amounts/formatNumber";
import { DIVIDE_AMOUNT } from "@/base/config/constants";
import { clockText, durationText } from "@/base/dates/countdown";

/** Shown for values that are missing or unreadable in the pool's responses. */
export const NOTHING = "-";

export const baseUnitsToKelv = (value: DecimalInput): Decimal => bn(value || 0).div(DIVIDE_AMOUNT);

/** Truncated, never rounded up, so that it never shows more than was mined. */
export const formatKelv = (value: DecimalInput, decimals = 8): string =>
  groupDigits(baseUnitsToKelv(value).decimalPlaces(decimals, 1).toFixed());

export const formatCountdown = clockText;

/** For example, "1d 2h 3m 4s". */
export const formatDurationFull = (ms: number): string => durationText(ms / 1000);

export const truncateAddress = (text = "", head = 8, tail = 6): string =>
  truncateWalletAddress(text, head, tail, "…");

export const heightText = (height: number | undefined): string =>
  height === undefined ? NOTHING : height.toLocaleString();
