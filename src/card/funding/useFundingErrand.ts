import { useState } from "react";
import { bn } from "@/base/amounts/decimal";
import { combineErrands, type PaymentErrand } from "@/chain/payment/confirm/errand";
import type { PaymentOrders } from "@/chain/payment/confirm/orderErrand";
import type { PaymentSentReturnTo } from "@/chain/payment/confirm/paymentSent";
import { GAS_SHORTFALL_TEXT } from "@/chain/payment/shortfall";
import { shortfallText } from "@/chain/payment/shortfallText";
import { useKelvForFee } from "@/chain/payment/useKelvForFee";
import { useFeeChoice } from "@/chain/tokens/confirm/useFeeChoice";
import type { NvtItem } from "@/chain/tokens/tokenClient";
import { useNVTDetail } from "@/chain/tokens/tokenQueries";
import type { Translate } from "@/i18n/keys";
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

/** Why the token's balance doesn't cover so much; nothing while it is unknown. */
function tokenShortfall(
  t: Translate,
  token: NvtItem | null | undefined,
  required: string,
  unit: { symbol: string; unitScale: number },
): string | undefined {
  const { txMaxSpendable: spendable } = token ?? {};
  if (!token || spendable === undefined || bn(required).lte(spendable)) return undefined;
  const figures = {
    required,
    spendable,
    available: token.availableBalance,
    total: token.totalBalance,
    pending: token.pendingBalance,
  };
  return shortfallText(t, figures, unit) ?? t("wallet:send.insufficientBalance");
}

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

  const inToken = fee !== "unknown" && fee.isInToken ? fee.subUnits : "0";
  const required = bn(terms.amount).plus(inToken).toFixed();
  const gas = inToken === "0" && kelv.shortfall;
  const text =
    tokenShortfall(t, token.data, required, unit) ?? (gas ? t(GAS_SHORTFALL_TEXT[gas]) : undefined);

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
