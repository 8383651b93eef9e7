import { bn, type DecimalInput } from "@/app/base/amounts/decimal";
import type { TextKey } from "@/i18n/keys";
import type { UserAccount } from "../accounts/account";
import { useUserStore } from "../accounts/useUserStore";
import { GAS_FEE_DEFAULT, getGasFeeTooLowKey, getMinGasFee } from "./feeRules";
import { addressRegexOf } from "./recipient";

export const defaultSendFormValue = { address: "", fee: GAS_FEE_DEFAULT };

/** As typed; amounts in KELV. */
export type SendFormValues = { address: string; amount: string; fee: string };

/** The text of each field that has a fault. */
export type SendFormProblems = { [Field in keyof SendFormValues]?: TextKey };

/** A recipient is compared and sent in this form. */
export const cleanAddress = (typed: string): string => typed.trim().toLowerCase();

const isPositive = (value: string) => bn(value).isFinite() && bn(value).gt(0);

/**
 * The rules of the form for a payment in KELV. Made anew whenever the greatest amount, the account or the
 * network changes.
 */
export function createSendFormSchema(most: DecimalInput, account?: UserAccount | null) {
  const addressForm = addressRegexOf(useUserStore.getState().currentAccountNetworkMode);
  const leastFee = getMinGasFee(account);

  const addressProblem = (address: string): TextKey | undefined => {
    if (address === "") return "wallet:createAccount.emptyField";
    return addressForm.test(address) ? undefined : "wallet:send.invalidAddress";
  };
  const amountProblem = (amount: string): TextKey | undefined => {
    if (!isPositive(amount)) return "wallet:send.amountMustBePositive";
    return bn(amount).lte(bn(most)) ? undefined : "wallet:send.insufficientBalance";
  };
  const feeProblem = (fee: string): TextKey | undefined => {
    if (fee === "") return "wallet:createAccount.emptyField";
    if (!isPositive(fee)) return "wallet:send.gasFeeMustBePositive";
    return account && leastFee && bn(fee).lt(leastFee) ? getGasFeeTooLowKey(account) : undefined;
  };
  return {
    problemsOf: ({ address, amount, fee }: SendFormValues): SendFormProblems => ({
      address: addressProblem(cleanAddress(address)),
      amount: amountProblem(amount),
      fee: feeProblem(fee),
    }),
  };
}
