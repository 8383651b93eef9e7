import { addressRegexOf } from "@/base/addresses/recipient";
import { bn, type DecimalInput } from "@/base/amounts/decimal";
import type { Coins } from "@/base/amounts/kelv";
import type { TextKey } from "@/i18n/keys";
import type { UserAccount } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import { getGasFeeTooLowKey, getMinGasFee } from "./feeRules";

/** As typed. Amounts are in KELV. */
type SendFormValues = { address: string; amount: string; fee: string };

/** The message for each field that has a problem. */
type SendFormProblems = { [Field in keyof SendFormValues]?: TextKey };

/** The format in which recipients' addresses are checked. They're sent in the same format, but without "0x". */
export const cleanAddress = (typed: string): string => typed.trim().toLowerCase();

const isPositive = (value: string) => bn(value).isFinite() && bn(value).gt(0);

/**
 * The validation rules of the send form for KELV. Recreate them whenever the maximum amount, the account, the network,
 * or the remote configuration changes.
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

/** Whether a fee is so high that it's probably a mistake. */
export const isHighFee = (fee: string, usual: DecimalInput): boolean =>
  bn(fee).gte(bn(usual).times(HIGH_FEE_FACTOR));

/** The maximum amount if the fee is paid from the same balance. Everything is in KELV. */
export function maxAfterFee(most: DecimalInput, fee: string): Coins {
  const rest = bn(most).minus(isPositive(fee) ? fee : 0);
  return (rest.gt(0) ? rest.toFixed() : "0") as Coins;
}

/** Whether "Send" is enabled. The remaining rules apply once it's pressed. */
export function canSubmit(
  { address, amount, fee }: SendFormValues,
  problems: SendFormProblems,
  isRecipientFixed: boolean,
): boolean {
  if (fee !== "" && problems.fee) return false;
  if (isRecipientFixed) return amount !== "";
  return address !== "" && amount !== "" && fee !== "" && !problems.amount;
}
