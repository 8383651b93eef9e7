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

/** Whether the current account can make a payment in tokens. Fetches nothing while `enabled` is false. */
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
   * Refetches the balances, and returns why the payment can't be made, if there's a reason. Never rejects. `agreed` is
   * the fee that the user agreed to, which may no longer be the current one.
   */
  const validate = async (agreed: FeeOnTop = fee): Promise<string | undefined> => {
    if (!enabled) return undefined;
    if (isUnsendable) return unsendable;
    // Offline, the query would wait for the connection to return, and the payment would be made then.
    if (!onlineManager.isOnline()) return unavailable;
    setIsValidating(true);
    try {
      const isInKelv = !!agreed && "inKelv" in agreed;
      const refetching = Promise.all([token.refetch(), isInKelv ? kelv.refetch() : undefined]);
      const [freshToken, freshKelv] = await withTimeout(API_TIMEOUT, refetching, "No response");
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
    /** The account can't hold tokens at all. */
    isUnsendable,
    validate,
  };
}
