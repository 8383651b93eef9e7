/*
 * Presents a recorded QR order to the general payment confirmation as a plugin. The terms come
 * from the recorded quote, and the checks and recorder from `createPcQrPayment`. What happens
 * after that is read from the journal's entry for the same order: a transaction ID there ends the
 * confirmation, fills in the receipt and overrides a later failure.
 */
import { useEffect, useState } from "react";
import { formatNumber } from "@/base/amounts/formatNumber";
import { toCoins } from "@/base/amounts/kelv";
import { DIVIDE_AMOUNT } from "@/base/config/constants";
import { messageOf } from "@/base/errors/messageOf";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import type { PaymentPlugin } from "@/chain/payment/confirm/plugin";
import { getFailureReasonKey } from "@/chain/payment/confirm/failureReason";
import { usePaymentFlowGuard } from "@/chain/payment/usePaymentFlowGuard";
import { tokenAmount } from "@/chain/tokens/tokenAmount";
import { useTranslation } from "@/i18n/useTranslation";
import { usePcQrPaymentStore } from "./journal";
import { createPcQrPayment } from "./payment";
import {
  isPcQrPaymentLocked,
  pcQrPaymentKey,
  type PcQrFeeSelection,
  type PcQrPaymentRecord,
} from "./record";
import { toviAsset } from "./toviAsset";

/**
 * Merges an entry into the shared interface, which adds the type of this order and nothing at run
 * time.
 */
declare module "@/chain/payment/confirm/orderPlugin" {
  interface PaymentOrders {
    /** A QR order, as recorded in the journal when the user reviewed it. */
    pcQr: { record: PcQrPaymentRecord };
  }
}

const feeText = ({ asset, amountRaw, unitScale }: PcQrFeeSelection): string =>
  asset === "KELV"
    ? `${toCoins(amountRaw)} KELV`
    : `${tokenAmount(amountRaw, unitScale).toFixed()} ${asset}`;

/** Pays a QR order in KELV or TOVI, once and exactly as the merchant quoted it. */
export function usePcQrPlugin({ record }: { record: PcQrPaymentRecord }): PaymentPlugin {
  const { t } = useTranslation();
  const { beginOperation, continueOnRoute } = usePaymentFlowGuard();
  const isInKelv = record.snapshot.provider === "kelv";
  // Built only once, so the checks and recorder keep their state across renders. Another record
  // passed to the same mounted component would not rebuild them.
  const [{ checks, recorder, watch }] = useState(() =>
    createPcQrPayment(record, isInKelv ? { unitScale: DIVIDE_AMOUNT } : toviAsset(record)),
  );
  // Loads the journal so that `known` can be found. A failure is swallowed here only to avoid an
  // unhandled rejection.
  useEffect(() => void usePcQrPaymentStore.hydrate().catch(() => undefined), []);

  const key = pcQrPaymentKey(record);
  const known = usePcQrPaymentStore((state) => state.records[key]);
  const { txid, stage, feeSelection } = known ?? {};
  const { context, snapshot } = record;
  const { amountRaw: amount, merchantAddress: recipient, memo } = snapshot.quote;

  return {
    terms: { amount, recipient, memo },
    checks: {
      ...checks,
      // Each step begins its own operation and hands it to `watch` before the check runs, so the
      // check is tied to the newest operation.
      confirm: (terms) => {
        watch(beginOperation());
        return checks?.confirm?.(terms);
      },
      verified: (terms) => {
        // From here on, the progress page covers the summary.
        continueOnRoute("sendProgress");
        watch(beginOperation());
        return checks?.verified?.(terms);
      },
    },
    checksBehindProgress: true,
    recorder,
    isBlocked: !!known && isPcQrPaymentLocked(known),
    staysWhenOffline: true,
    // Whatever the outcome, there's nothing left to do here once the order may have been paid.
    end: txid ? "result" : undefined,
    receipt: {
      txId: txid,
      fromAddress: context.accountAddress,
      networkMode: context.networkMode,
      displayAmount: formatNumber(snapshot.quote.amount),
      displayGasFee: feeSelection && feeText(feeSelection),
      status: stage === "submitted" ? TaskExecutionState.SUCCESS : undefined,
    },
    // Reads the store directly, since the `txid` from the last render may be out of date by the
    // time a payment fails. With an ID present, the order may have been paid, so the result is
    // shown instead of the error. For TOVI, the error's own message can appear, which is how the
    // shortfall figures from `toviAsset` reach the user; KELV falls back to a general text.
    showFailure: ({ error }) => {
      if (usePcQrPaymentStore.getState().records[key]?.txid) return { at: "result" };
      const unavailable = t("wallet:paymentSend.orderUnavailable");
      const reason = getFailureReasonKey(error);
      if (isInKelv) return { at: "toast", text: reason ? t(reason) : unavailable };
      return { at: "summary", text: (reason ? t(reason) : messageOf(error)) || unavailable };
    },
  };
}
