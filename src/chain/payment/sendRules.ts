import { addressRegexOf } from "@/base/addresses/recipient";
import { bn, type DecimalInput } from "@/base/amounts/decimal";
import type { Coins } from "@/base/amounts/kelv";
import type { TextKey } from "@/i18n/keys";
import type { UserAccount } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import { getGasFeeTooLowKey, getMinGasFee } from "./feeRules";

/** As typed; amounts in KELV. */
type SendFormValues = { address: string; amount: string; fee: string };

/** The text of each field that has a fault. */
type SendFormProblems = { [Field in keyof SendFormValues]?: TextKey };

/** A recipient is compared and sent in this form. */
export const cleanAddress = (typed: string): string => typed.trim().toLowerCase();

const isPositive = (value: string) => bn(value).isFinite() && bn(value).gt(0);

/**
 * The rules of the form for a payment in KELV. Made anew whenever the greatest amount, the account or the
 * network changes.
 */
export function createSendFormSchema(most: DecimalInput, account?: UserAccount | null) {
  const addressPattern = addressRegexOf(useUserStore.getState().currentAccountNetworkMode);
  const minFee = getMinGasFee(account);

  const addressProblem = (address: string): TextKey | undefined => {
    if (address === "") return "wallet:createAccount.emptyField";
    return addressPattern.test(address) ? undefined : "wallet:send.invalidAddress";
  };
  const amountProblem = (amount: string): TextKey | undefined => {
    if (!isPositive(amount)) return "wallet:send.amountMustBePositive";
    return bn(amount).lte(bn(most)) ? undefined : "wallet:send.insufficientBalance";
  };
  const feeProblem = (fee: string): TextKey | undefined => {
    if (fee === "") return "wallet:createAccount.emptyField";
    if (!isPositive(fee)) return "wallet:send.gasFeeMustBePositive";
    return account && minFee && bn(fee).lt(minFee) ? getGasFeeTooLowKey(account) : undefined;
  };
  return {
    problemsOf: ({ address, amount, fee }: SendFormValues): SendFormProblems => ({
      address: addressProblem(cleanAddress(address)),
      amount: amountProblem(amount),
      fee: feeProblem(fee),
    }),
  };
}

const HIGH_FEE_FACTOR = 10;

/** So many times the usual fee are hardly meant. */
export const isHighFee = (fee: string, usual: DecimalInput): boolean =>
  bn(fee).gte(bn(usual).times(HIGH_FEE_FACTOR));

/** The most that can be sent when the fee comes out of the same balance. All in KELV. */
export function maxAfterFee(most: DecimalInput, fee: string): Coins {
  const rest = bn(most).minus(isPositive(fee) ? fee : 0);
  return (rest.gt(0) ? rest.toFixed() : "0") as Coins;
}

/** Whether there is enough in the form to press "Send"; only then are all of its rules applied. */
export function canSubmit(
  { address, amount, fee }: SendFormValues,
  problems: SendFormProblems,
  isRecipientFixed: boolean,
): boolean {
  if (fee !== "" && problems.fee) return false;
  if (isRecipientFixed) return amount !== "";
  return address !== "" && amount !== "" && fee !== "" && !problems.amount;
}
