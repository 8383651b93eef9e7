// What a card costs, in tokens. Dezivu asks for a first top-up, plus any fee. Tevau only charges a fee.
import { bn, ceil, floor, type Decimal, type DecimalInput } from "@/base/amounts/decimal";
import { amountFormatted, formatBalanceDisplay } from "@/base/amounts/formatNumber";
import type { NvtItem } from "@/chain/tokens/tokenClient";
import type { TextKey } from "@/i18n/keys";
import type {
  BrelApplyIntent,
  BrelIssuer,
  BrelIssuerSettings,
  BrelTopupSettings,
} from "../client/cardSchemas";

type Inputs = {
  issuer: BrelIssuer;
  settings: BrelTopupSettings | undefined;
  issuerSettings: BrelIssuerSettings | undefined;
  /** The open intent. */
  intent: BrelApplyIntent | undefined;
  token: NvtItem | undefined;
  /** The first top-up, as typed. Only Dezivu asks for one. */
  input: string;
};

const isPositive = (value: DecimalInput) => bn(value).gt(0);

export function applicationAmounts({
  issuer,
  settings,
  issuerSettings,
  intent,
  token,
  input,
}: Inputs) {
  const { tovi_to_usd_rate: rate, tovi_decimals: digits = 2 } = settings ?? {};
  const isDezivu = issuer === "dezivu";
  const depositUsd = isDezivu ? issuerSettings?.create_deposit_usd : undefined;
  const feeUsd = issuerSettings?.create_fee_usd;
  const hasRate = isPositive(rate);
  const inTokens = (usd: DecimalInput): Decimal | undefined =>
    hasRate && isPositive(usd) ? bn(ceil(bn(usd).div(bn(rate)), digits)) : undefined;

  const typed = isDezivu ? input.trim() : "";
  const minimum = inTokens(depositUsd);
  const isInvalid = typed !== "" && !(/^\d+(\.\d+)?$/.test(typed) && isPositive(typed));
  const isBelow = typed !== "" && !isInvalid && minimum !== undefined && bn(typed).lt(minimum);
  const chosen = typed !== "" && !isInvalid && !isBelow ? bn(typed) : undefined;

  const deposit = chosen ?? minimum;
  const fee = inTokens(feeUsd);
  const total = isDezivu ? deposit?.plus(fee ?? 0) : fee;

  const intentDeposit =
    intent && hasRate ? bn(ceil(bn(intent.deposit_usd).div(bn(rate)), digits)) : undefined;
  const intentFee = intentDeposit && bn(intent?.required_tovi).minus(intentDeposit);
  const shown =
    intent && !chosen
      ? { deposit: intentDeposit, fee: intentFee, total: bn(intent.required_tovi) }
      : { deposit, fee, total };

  const unitScale = token?.unitScale ?? "1";
  const isOverBalance =
    chosen !== undefined &&
    total !== undefined &&
    token !== undefined &&
    total.gt(bn(token.txMaxSpendable).div(unitScale));

  const text = (amount: Decimal | undefined) => amount && amountFormatted(amount, digits);
  const depositError: TextKey | undefined =
    isInvalid || isBelow
      ? "card:apply.errDepositMin"
      : isOverBalance
        ? "card:apply.errDepositBalance"
        : undefined;
  return {
    /** If false, the user can apply without a deposit. */
    requiresPayment: isPositive(isDezivu ? depositUsd : feeUsd),
    asksDeposit: isPositive(depositUsd),
    hasPrice: isPositive(depositUsd) || isPositive(feeUsd),
    applyBlocked: isDezivu && minimum !== undefined && typed === "",
    depositMinTovi: text(minimum) ?? "0",
    depositError,
    /** The first top-up that the user typed, to be sent with the new intent. */
    chosenDepositUsd: chosen && hasRate ? floor(chosen.times(bn(rate)), 2) : undefined,
    /** The first top-up of the open intent, which the field starts out with. */
    intentDeposit: isDezivu ? intentDeposit?.toFixed() : undefined,
    pendingDepositTovi: isDezivu ? undefined : text(shown.deposit),
    pendingFeeTovi: shown.fee?.gt(0) ? text(shown.fee) : undefined,
    pendingTotalTovi: isDezivu ? undefined : text(shown.total),
    pendingRequiredTovi: intent?.required_tovi && text(bn(intent.required_tovi)),
    spendableTovi: token && formatBalanceDisplay(bn(token.totalBalance).div(unitScale)),
    hideBreakdown: isDezivu,
    toviSymbol: settings?.tovi_symbol ?? "TOVI",
  };
}

export type ApplicationAmounts = ReturnType<typeof applicationAmounts>;
