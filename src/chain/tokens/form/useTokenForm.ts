/*
 * Holds the typed recipient and amount, and derives the rest from them on each render: messages,
 * the maximum, `canSend` and the payment. Comparisons are made in sub-units, while the input and
 * `maxAmount` are in tokens. `payment` exists even while the input is incomplete, so callers must
 * look at `canSend` before using it.
 */
import { useState } from "react";
import { addressRegexOf, getNvtRecipientErrorKey } from "@/base/addresses/recipient";
import { bn } from "@/base/amounts/decimal";
import { useNicknameOf } from "@/contacts/useAddressBookStore";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { shortfallText } from "../../payment/shortfallText";
import type { NvtSendSummaryParams } from "../confirm/tokenPaymentParams";
import {
  isWholeTokenAmount,
  nvtAmountInputDecimals,
  tokenAmount,
  tokenSubUnits,
} from "../tokenAmount";
import type { NvtItem } from "../tokenClient";
import { useNvtGaslessChoice } from "../useNvtGaslessChoice";

/** A saved contact. The form doesn't accept any other recipient. */
export type FixedRecipient = { nickname: string; address: string };

/** The form for sending a token: what the user has entered, what's wrong with it, and the resulting payment. */
export function useTokenForm(token: NvtItem, addressBook?: FixedRecipient) {
  const { t } = useTranslation();
  const networkMode = useCurrentAccountNetworkMode();
  const { identifier, unitScale, symbol = "", txMaxSpendable: spendable = "0" } = token;
  const fee = useNvtGaslessChoice(identifier, unitScale);
  // The contact's address is only the starting value; a different `addressBook` on a later render
  // doesn't replace it.
  const [typedRecipient, setRecipient] = useState(addressBook?.address ?? "");
  const [amount, setAmount] = useState("");
  const recipient = typedRecipient.trim();
  const savedNickname = useNicknameOf(recipient, "KELV");

  // The address pattern depends on the account's network. An empty field skips it, so an untouched
  // form isn't called invalid by the pattern.
  const recipientProblem: TextKey | undefined =
    recipient !== "" && !addressRegexOf(networkMode).test(recipient)
      ? "wallet:send.invalidAddress"
      : getNvtRecipientErrorKey(recipient);

  // A fee in KELV takes nothing from the token balance, so it counts as zero here.
  const feeInToken = fee.useGasless ? fee.fixedFee : "0";
  const decimals = nvtAmountInputDecimals(unitScale);
  // With 1000 sub-units spendable, a fee of 30 and a scale of 100, 970 remain and the maximum is
  // 9.7. If the fee exceeds the balance, the maximum is 0, not negative.
  const spendableAfterFee = bn(spendable).minus(feeInToken);
  const maxAmount = tokenAmount(
    spendableAfterFee.gt(0) ? spendableAfterFee : 0,
    unitScale,
  ).toFixed();
  const amountSubUnit = tokenSubUnits(amount, unitScale);
  const required = bn(amountSubUnit).plus(feeInToken);
  // In the same example, 9.8 tokens need 980 + 30 = 1010 sub-units, which is too much. An amount
  // of zero raises no message, even if the fee alone isn't covered.
  const isTooMuch = bn(amountSubUnit).gt(0) && required.gt(spendable);

  const amountMessage = () => {
    if (!isTooMuch) return undefined;
    const { availableBalance: available, totalBalance: total, pendingBalance: pending } = token;
    const figures = { required, spendable, available, total, pending };
    const unit = { symbol, unitScale };
    return shortfallText(t, figures, unit) ?? t("wallet:send.insufficientBalance");
  };

  const payment: NvtSendSummaryParams = {
    identifier,
    symbol,
    unitScale: Number(unitScale ?? 1),
    amountDisplay: amount,
    amountSubUnit,
    recipient,
    recipientNickname: addressBook?.nickname ?? savedNickname,
    gasless: fee.useGasless,
  };
  return {
    token,
    addressBook,
    fee,
    recipient: typedRecipient,
    // Removes whitespace anywhere in the text, such as line breaks in a pasted address.
    setRecipient: (text: string) => setRecipient(text.replace(/\s/g, "")),
    recipientProblem,
    amount,
    setAmount,
    decimals,
    /** In tokens, after the fee. */
    maxAmount,
    amountMessage: amountMessage(),
    canSend:
      fee.canPayFee &&
      recipient !== "" &&
      !recipientProblem &&
      isWholeTokenAmount(amount, unitScale) &&
      !isTooMuch,
    payment,
  };
}
export type TokenForm = ReturnType<typeof useTokenForm>;
