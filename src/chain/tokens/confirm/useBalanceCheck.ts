/*
 * Turns the balance state of a token payment into a plugin for the payment flow. The same
 * validation serves twice: as the `verified` check on the agreed terms, and as the recheck behind
 * a shown problem. Both throw on a shortfall, and `showFailure` recognises that error.
 */
import { toCoins } from "@/base/amounts/kelv";
import { messageOf } from "@/base/errors/messageOf";
import { isConnectionError } from "@/base/errors/connectionErrors";
import type { PaymentPlugin, PaymentTerms } from "../../payment/confirm/plugin";
import type { FeeOnTop } from "../paymentBalance";
import { usePaymentBalance } from "../usePaymentBalance";
import type { NvtSendSummaryParams } from "./tokenPaymentParams";

/**
 * Token fees stay in sub-units, while KELV fees are converted to coins. An unknown fee gives
 * undefined, not zero.
 */
const feeOnTop = (fee: PaymentTerms["fee"]): FeeOnTop => {
  if (fee === "unknown") return undefined;
  return fee.isInToken ? { inToken: fee.subUnits } : { inKelv: toCoins(fee.subUnits) };
};

/**
 * A class of its own lets `showFailure` tell a shortfall found here from other errors.
 */
class InsufficientBalanceError extends Error {}

/** Stops a payment in tokens that the account's balances don't cover. */
export function useBalanceCheck(
  payment: NvtSendSummaryParams,
  fee: PaymentTerms["fee"],
  enabled: boolean,
): PaymentPlugin {
  // Called before the early return, since hooks must run in the same order on each render.
  const balance = usePaymentBalance(payment, feeOnTop(fee), enabled);
  if (!enabled) return {};
  const check = async (agreed: PaymentTerms["fee"]) => {
    const problem = await balance.validate(feeOnTop(agreed));
    if (problem) throw new InsufficientBalanceError(problem);
  };
  const recheck = () => check(fee);
  return {
    problem: balance.problem
      ? { text: balance.problem, recheck: balance.canRetry ? recheck : undefined }
      : undefined,
    isChecking: balance.isChecking,
    checks: { verified: (terms) => check(terms.fee) },
    // A shortfall goes back to the summary, with a way to check again.
    showFailure: ({ error, rejectionMoment }) => {
      const text = messageOf(error);
      if (error instanceof InsufficientBalanceError) return { at: "summary", text, recheck };
      // The node may have rejected the payment because of the balances, so show its message.
      return rejectionMoment || isConnectionError(error) ? undefined : { at: "progress", text };
    },
  };
}
