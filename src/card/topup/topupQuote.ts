// What the user has to send so that the card receives a certain amount.
import { bn, ceil, floor, type Decimal, type DecimalInput } from "@/base/amounts/decimal";
import type { TextKey } from "@/i18n/keys";
import type { BrelTopupSettings } from "../client/cardSchemas";
import { serviceFee } from "../funding/serviceFee";

const TOPUP_USD_DECIMALS = 2;
const TOPUP_MAX_GROSS_UP_STEPS = 16;
const FEE_DECIMALS = 4;

/** Amounts are decimal strings, in tokens unless stated otherwise. */
export type BrelTopupQuote = {
  errorKey?: TextKey;
  fee?: string;
  sendTotal?: string;
  /** What the card receives. */
  usd?: string;
  subUnits?: string;
};

const isFee = (value: Decimal) => value.isFinite() && !value.isNegative();

/** Empty until the user has typed an amount and the settings and token are known. */
export function brelTopupQuote(
  amountText: string,
  settings: BrelTopupSettings | undefined,
  unitScale: DecimalInput,
): BrelTopupQuote {
  const text = amountText.trim();
  const scale = bn(unitScale);
  if (!settings || !scale.gt(0) || text === "") return {};
  const amount = /^(\d+\.?\d*|\.\d+)$/.test(text) ? bn(text) : bn(0);
  if (!amount.isFinite() || !amount.gt(0)) return { errorKey: "card:topup.errAmountInvalid" };
  if (!amount.times(scale).isInteger()) return { errorKey: "card:topup.errPrecision" };
  if (amount.lt(bn(settings.min_topup_tovi))) return { errorKey: "card:topup.errBelowMin" };

  const { fee_type: feeType, tovi_decimals: digits = FEE_DECIMALS } = settings;
  const feeValue = bn(settings.fee_value);
  const isShare = feeType === "percentage";
  const consumes: BrelTopupQuote = { errorKey: "card:topup.errFeeConsumes" };
  if (!isFee(feeValue) || (isShare && feeValue.gte(100))) return consumes;

  const gross = isShare
    ? bn(ceil(amount.div(bn(1).minus(feeValue.div(100))), digits))
    : amount.plus(feeValue);
  const feeOf = (total: Decimal) => serviceFee(feeType, feeValue, total, digits);
  let total = bn(ceil(gross.times(scale), 0)).div(scale);
  let fee = feeOf(total);
  // Since the fee is rounded up, the card might otherwise receive slightly too little.
  for (let step = 0; total.minus(fee).lt(amount) && step < TOPUP_MAX_GROSS_UP_STEPS; step += 1) {
    total = total.plus(bn(1).div(scale));
    fee = feeOf(total);
  }
  const net = total.minus(fee);
  if (net.lt(amount)) return consumes;

  const rate = bn(settings.tovi_to_usd_rate);
  if (!rate.isFinite() || !rate.gt(0)) return { errorKey: "card:topup.errRate" };
  const usd = floor(net.times(rate), TOPUP_USD_DECIMALS);
  if (!bn(usd).gt(0)) return { errorKey: "card:topup.errNoUsd" };
  return {
    fee: fee.toFixed(),
    sendTotal: total.toFixed(),
    usd,
    subUnits: total.times(scale).toFixed(0),
  };
}

/** What's left for the card after the fee is taken from the amount sent. */
export function brelPrincipalTovi(
  sendTotal: string | undefined,
  settings: BrelTopupSettings | undefined,
): string | undefined {
  const total = bn(sendTotal);
  const feeValue = bn(settings?.fee_value);
  if (!settings || !total.isFinite() || !total.gt(0) || !isFee(feeValue)) return undefined;
  const { fee_type: type, tovi_decimals: digits = FEE_DECIMALS } = settings;
  const principal = total.minus(serviceFee(type, feeValue, total, digits));
  return principal.gt(0) ? principal.toFixed() : undefined;
}
