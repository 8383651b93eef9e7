import { onlineManager } from "@tanstack/react-query";
import { useState } from "react";
import { withTimeout } from "@/base/async/withTimeout";
import { API_TIMEOUT } from "@/base/config/constants";
import { hasFailed } from "@/base/query/useApiState";
import { useTranslation } from "@/i18n/useTranslation";
import { currentAccount, useCurrentAccount } from "@/user/accounts/useUserStore";
import { useCurrentStatus } from "../accounts/currentStatus";
import { paymentBalanceProblem, type FeeOnTop, type TokenPayment } from "./paymentBalance";
import { useCanHoldNVT, useIsNVTOff, useNVTDetail } from "./tokenQueries";

/** Whether the current account can make a payment in tokens; asks nothing while it is not enabled. */
export function usePaymentBalance(payment: TokenPayment, fee: FeeOnTop, enabled = true) {
  const { t } = useTranslation();
  const account = useCurrentAccount();
  const canHold = useCanHoldNVT();
  const shouldFetch = enabled && canHold;
  const isUnsendable = enabled && !canHold;
  const needsKelv = shouldFetch && !!fee && "inKelv" in fee;
  const token = useNVTDetail(payment.identifier, enabled);
  const kelv = useCurrentStatus(needsKelv);
  const [isValidating, setIsValidating] = useState(false);

  const unavailable = t("wallet:paymentSend.balanceUnavailable");
  const unsendable = t("own:tokenNotSendable");
  const isOff = useIsNVTOff();
  const isUnknown = hasFailed(token) || (needsKelv && kelv.isError);
  const isLoading =
    shouldFetch &&
    !isOff &&
    !isUnknown &&
    payment.identifier !== "" &&
    (token.data === undefined || (needsKelv && kelv.data === undefined));
  const problem = isUnsendable
    ? unsendable
    : !enabled || isLoading
      ? undefined
      : isUnknown
        ? unavailable
        : paymentBalanceProblem(t, payment, fee, { token: token.data, kelv: kelv.data });

  /**
   * Asks the node again: the reason against the payment, if there is one. Never fails. The fee may have been agreed on
   * a while ago.
   */
  const validate = async (agreed: FeeOnTop = fee): Promise<string | undefined> => {
    if (!enabled) return undefined;
    if (isUnsendable) return unsendable;
    // Without a network the cache holds the question back until there is one, and the payment would be made then.
    if (!onlineManager.isOnline()) return unavailable;
    setIsValidating(true);
    try {
      const isInKelv = !!agreed && "inKelv" in agreed;
      const asking = Promise.all([token.refetch(), isInKelv ? kelv.refetch() : undefined]);
      const [freshToken, freshKelv] = await withTimeout(API_TIMEOUT, asking, "No answer");
      if (currentAccount()?.shortAddress !== account?.shortAddress) {
        return t("trade:detail.paymentChanged");
      }
      if (freshToken.isError || freshKelv?.isError) return unavailable;
      const balances = { token: freshToken.data, kelv: freshKelv?.data };
      return paymentBalanceProblem(t, payment, agreed, balances);
    } catch {
      return unavailable;
    } finally {
      setIsValidating(false);
    }
  };

  return {
    problem,
    isChecking: isLoading || isValidating,
    canRetry: problem === unavailable,
    /** Whatever its balance: the account can't hold tokens. */
    isUnsendable,
    validate,
  };
}
