import { truncateWalletAddress } from "@/base/addresses/addresses";
import { bn, type Decimal, type DecimalInput } from "@/base/amounts/decimal";
import { groupDigits } from "@/base/amounts/formatNumber";
import { DIVIDE_AMOUNT } from "@/base/config/constants";

/** In place of whatever the pool has left out or garbled. */
export const NOTHING = "-";

export const baseUnitsToKelv = (value: DecimalInput): Decimal => bn(value || 0).div(DIVIDE_AMOUNT);

/** Cut, never rounded up: nobody has mined what it would add. */
export const formatKelv = (value: DecimalInput, decimals = 8): string =>
  groupDigits(baseUnitsToKelv(value).decimalPlaces(decimals, 1).toFixed());

const partsOf = (seconds: number) => {
  const whole = Math.floor(seconds);
  return {
    hours: Math.floor(whole / 3600),
    minutes: Math.floor((whole % 3600) / 60),
    seconds: whole % 60,
  };
};

const isLength = (value: number) => Number.isFinite(value) && value > 0;

export function formatCountdown(seconds: number): string {
  const parts = partsOf(isLength(seconds) ? seconds : 0);
  return [parts.hours, parts.minutes, parts.seconds]
    .map((part) => String(part).padStart(2, "0"))
    .join(":");
}

/** Of milliseconds, as in "1d 2h 3m 4s". */
export function formatDurationFull(ms: number): string {
  const { hours, minutes, seconds } = partsOf(isLength(ms) ? ms / 1000 : 0);
  const parts = [
    [Math.floor(hours / 24), "d"],
    [hours % 24, "h"],
    [minutes, "m"],
    [seconds, "s"],
  ] as const;
  const first = parts.findIndex(([value, unit]) => value > 0 || unit === "s");
  return parts
    .slice(first)
    .map(([value, unit]) => `${value}${unit}`)
    .join(" ");
}

export const truncateAddress = (text = "", head = 8, tail = 6): string =>
  truncateWalletAddress(text, head, tail, "…");

export const heightText = (height: number | undefined): string =>
  height === undefined ? NOTHING : height.toLocaleString();
