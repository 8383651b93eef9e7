// Rules for the layer-2 payment form. Amounts are decimal strings, in whole coins or tokens.
import { isEvmRecipient } from "@/base/addresses/evmAddress";
import { bn, floor, type DecimalInput } from "@/base/amounts/decimal";
import { VEXA_DECIMAL_PLACES } from "@/base/config/constants";
import type { TextKey } from "@/i18n/keys";
import { withPoint } from "@/send/form/typedAmount";

const TOKEN_DECIMAL_PLACES = 6;

/** How many decimal places an amount may have. */
export const getVexaSendAmountPrecision = (isNative: boolean, tokenDecimals: number): number =>
  Math.min(tokenDecimals, isNative ? VEXA_DECIMAL_PLACES : TOKEN_DECIMAL_PLACES);

type Balance = {
  availableBalance: string;
  /** In the chain's native coin, which also pays for token transfers. */
  estimatedFee: string;
  isNativeAsset: boolean;
  amountPrecision: number;
};

function remainingAfter(amount: DecimalInput, { amountPrecision, ...balance }: Balance): string {
  const fee = balance.isNativeAsset ? balance.estimatedFee : 0;
  const rest = bn(balance.availableBalance).minus(bn(amount)).minus(bn(fee));
  return rest.isFinite() && rest.gt(0) ? bn(floor(rest, amountPrecision)).toFixed() : "0";
}

export const getVexaSendMaxAmount = (balance: Balance): string => remainingAfter(0, balance);

export function getVexaSendRemainingBalance({
  amount,
  ...balance
}: Balance & { amount: string }): string {
  const sent = bn(withPoint(amount));
  return remainingAfter(sent.isFinite() ? sent : 0, balance);
}

export const hasInsufficientVexaGas = (balance: string, estimatedFee: string): boolean =>
  bn(balance).lt(bn(estimatedFee));

type SendVexaValues = { address: string; amount: string };
type SendVexaProblems = { [Field in keyof SendVexaValues]?: TextKey };

function addressProblem(typed: string): TextKey | undefined {
  const address = typed.trim();
  if (address === "") return "wallet:createAccount.emptyField";
  return isEvmRecipient(address) ? undefined : "vexa:send.invalidAddress";
}

/** Create a new one whenever `maxAmount` or `decimals` changes. */
export function createSendVexaFormSchema(maxAmount: string, decimals = TOKEN_DECIMAL_PLACES) {
  const amountProblem = (typed: string): TextKey | undefined => {
    const text = withPoint(typed);
    if (text === "") return "vexa:send.amountRequired";
    const amount = bn(text);
    if (!amount.isFinite() || amount.lte(0)) return "vexa:send.invalidAmount";
    const most = bn(maxAmount);
    if (!most.isFinite() || amount.gt(most)) return "vexa:send.amountExceedsBalance";
    const [, fraction = ""] = text.split(".");
    return fraction.length > decimals ? "vexa:send.invalidAmount" : undefined;
  };
  return {
    problemsOf: ({ address, amount }: SendVexaValues): SendVexaProblems => ({
      address: addressProblem(address),
      amount: amountProblem(amount),
    }),
  };
}

/** `errors`: only those that are shown. A field that the user hasn't touched has none yet. */
export function isVexaSendDisabled({
  errors,
  isSubmitting = false,
  maxAmount,
  values,
}: {
  errors: SendVexaProblems;
  isSubmitting?: boolean;
  maxAmount: string;
  values: SendVexaValues;
}): boolean {
  const amount = bn(withPoint(values.amount));
  const most = bn(maxAmount);
  const canBePaid = amount.isFinite() && amount.gt(0) && most.isFinite() && amount.lte(most);
  return (
    isSubmitting || !!errors.address || !!errors.amount || !values.address.trim() || !canBePaid
  );
}
