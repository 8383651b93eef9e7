import * as z from "zod/mini";
import { bn, type DecimalInput } from "@/app/base/amounts/decimal";
import type { TextKey } from "@/i18n/keys";
import type { UserAccount } from "../accounts/account";
import { useUserStore } from "../accounts/useUserStore";
import { GAS_FEE_DEFAULT, getGasFeeTooLowKey, getMinGasFee } from "./feeRules";
import { addressRegexOf } from "./recipient";

export const defaultSendFormValue = { address: "", fee: GAS_FEE_DEFAULT };

/** Only the first fault of a field shows. */
const must = (isSo: (value: string) => boolean, error: TextKey) =>
  z.refine<string>(isSo, { error, abort: true });

const isGiven = (value: string) => value !== "";
const isPositive = (value: string) => bn(value).isFinite() && bn(value).gt(0);

/**
 * The form of a payment in KELV; amounts are texts in KELV. The messages are text keys. Made anew whenever
 * the greatest amount or the account changes.
 */
export function createSendFormSchema(most: DecimalInput, account?: UserAccount | null) {
  const address = addressRegexOf(useUserStore.getState().currentAccountNetworkMode);
  const leastFee = getMinGasFee(account);
  return z.object({
    address: z.string().check(
      z.trim(),
      z.toLowerCase(),
      must(isGiven, "wallet:createAccount.emptyField"),
      must((value) => address.test(value), "wallet:send.invalidAddress"),
    ),
    amount: z.string().check(
      must(isPositive, "wallet:send.amountMustBePositive"),
      must((value) => bn(value).lte(bn(most)), "wallet:send.insufficientBalance"),
    ),
    fee: z
      .string()
      .check(
        must(isGiven, "wallet:createAccount.emptyField"),
        must(isPositive, "wallet:send.gasFeeMustBePositive"),
        ...(account && leastFee !== null
          ? [must((value) => bn(value).gte(leastFee), getGasFeeTooLowKey(account))]
          : []),
      ),
  });
}
