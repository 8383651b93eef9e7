import { useState } from "react";
import { bn } from "@/base/amounts/decimal";
import { combineErrands, type PaymentErrand } from "@/chain/payment/confirm/errand";
import type { PaymentOrders } from "@/chain/payment/confirm/orderErrand";
import type { PaymentSentReturnTo } from "@/chain/payment/confirm/paymentSent";
import { GAS_SHORTFALL_TEXT } from "@/chain/payment/shortfall";
import { tokenShortfall } from "@/chain/payment/shortfallText";
import { useKelvForFee } from "@/chain/payment/useKelvForFee";
import { useFeeChoice } from "@/chain/tokens/confirm/useFeeChoice";
import { useNVTDetail } from "@/chain/tokens/tokenQueries";
import { useTranslation } from "@/i18n/useTranslation";
import type { UserAccount } from "@/user/accounts/account";
import { getDefaultGasFee } from "@/chain/payment/feeRules";
import { brelMarkIntentFunded } from "../client/cardCalls";
import { brelCardBaseURL } from "../client/cardClient";
import { remitDepositCheck } from "../remit/intent/depositCheck";
import { fundingKeeper } from "./fundingKeeper";

declare module "@/chain/payment/confirm/orderErrand" {
  interface PaymentOrders {
    /** A deposit for the card service, by the id of the request that it pays. */
    cardFunding: { id: string; of: "apply" | "topup" | "remit" };
  }
}

type Payment = {
  account: UserAccount;
  asset: "KELV" | { identifier: string; symbol: string; unitScale: number };
  terms: { amount: string };
};

const toRemittance = (intentId: string): PaymentSentReturnTo => ({
  kind: "home",
  screen: "card",
  above: { route: "brelRemitIntent", params: { intentId } },
});

/** What a deposit for a card, a top-up or a remittance adds to its payment. */
export function useFundingErrand(
  { id, of }: PaymentOrders["cardFunding"],
  { account, asset, terms }: Payment,
): PaymentErrand {
  const { t } = useTranslation();
  const unit = asset === "KELV" ? { identifier: "", symbol: "", unitScale: 1 } : asset;
  const feeChoice = useFeeChoice({ ...unit, chooseFee: true });
  const token = useNVTDetail(unit.identifier);
  const kelv = useKelvForFee(getDefaultGasFee(account));
  const { fee } = feeChoice.terms;

  // Whoever pays the fee for the user may take nothing for it.
  const isInToken = fee !== "unknown" && fee.isInToken;
  const required = bn(terms.amount).plus(isInToken ? fee.subUnits : 0);
  const balances = token.data;
  const problem = () => {
    if (balances?.txMaxSpendable !== undefined && required.gt(balances.txMaxSpendable)) {
      return tokenShortfall(t, balances, required, unit) ?? t("wallet:send.insufficientBalance");
    }
    return !isInToken && kelv.shortfall ? t(GAS_SHORTFALL_TEXT[kelv.shortfall]) : undefined;
  };
  const text = problem();

  // The user may be on another network by the time the node answers.
  const baseUrl = brelCardBaseURL();
  const tellService = () => {
    if (of === "remit" || brelCardBaseURL() !== baseUrl) return;
    brelMarkIntentFunded(of, id).catch(() => undefined);
  };
  const keeper = fundingKeeper({
    book: of === "remit" ? "remitFunding" : "applyFunding",
    intentId: id,
    accountAddress: account.shortAddress,
    subUnits: () => terms.amount,
    onSubmitted: tellService,
  });
  const [check] = useState(() => remitDepositCheck(id));
  const own: PaymentErrand = {
    problem: text ? { text } : undefined,
    ...(of === "topup" ? { onPaid: tellService } : { keeper }),
    ...(of === "remit" && {
      checks: { sign: check.beforeSigning },
      keeper: { ...keeper, mayResend: check.mayResend },
      receipt: { returnTo: toRemittance(id) },
    }),
  };
  return combineErrands(own, feeChoice);
}
