/*
 * Plugs an order from the shop's checkout page into the payment confirmation flow. The flow's
 * checks run first and stop the payment by throwing: they look at expiry, at an earlier record for
 * the order, at the shop's answer and at whether the operation is still current. The recorder then
 * stores the transaction, and `onPaid` publishes the result through `useMiningPaymentStore`, which
 * the checkout page shares. An existing record of the order blocks the confirmation and offers the
 * way back to that payment instead.
 */
import { useRef, useState } from "react";
import { messageOf } from "@/base/errors/messageOf";
import { DIVIDE_AMOUNT } from "@/base/config/constants";
import { isServiceTimeKnown, serviceNow } from "@/base/http/serviceClock";
import { JsonRpcFailure } from "@/chain/node/nodeClient";
import { SilentError, type PaymentPlugin, type PaymentTerms } from "@/chain/payment/confirm/plugin";
import { MerchantPaymentRecoveryNotice } from "@/chain/payment/confirm/MerchantPaymentRecoveryNotice";
import type { OrderedPayment } from "@/chain/payment/confirm/orderPlugin";
import type { PaymentRecorder } from "@/chain/payment/recorder";
import { usePaymentFlowGuard } from "@/chain/payment/usePaymentFlowGuard";
import { plainRecorder } from "@/chain/payment/usePlainPaymentStore";
import { memoInHex } from "@/chain/tokens/tokenPayment";
import { useTranslation } from "@/i18n/useTranslation";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { accountNetworkMode } from "@/user/accounts/account";
import { useMiningPaymentStore, type MerchantPayRequest } from "@/user/useMiningPaymentStore";
import { orderError } from "../orderError";
import { checkPayment } from "./merchantCheck";
import {
  assertMerchantNotSubmitted,
  getMerchantRecovery,
  recordMerchantBroadcast,
  resumeMerchantPayment,
  supportsMerchantRecovery,
  useMerchantPaymentRecoveryStore,
} from "./recovery";
import { usePreviousMerchantPayment } from "./useMerchantPaymentRecovery";
import { useShopReturn } from "./useShopReturn";
import { validateMerchantPayment } from "./validation";

declare module "@/chain/payment/confirm/orderPlugin" {
  interface PaymentOrders {
    /** An order from the shop's checkout page. */
    merchant: { request: MerchantPayRequest };
  }
}

/**
 * An order still counts as open at exactly its expiry time: with 12:00:00.000 it has expired from
 * 12:00:00.001 on. A date that can't be parsed gives NaN, and the comparison is then false, so the
 * order counts as not expired.
 */
const hasExpired = ({ expiredTime, merchantOrigin }: MerchantPayRequest) =>
  Date.parse(expiredTime) < serviceNow(merchantOrigin);

/**
 * Records the payment, which is never sent again. If its outcome is unknown, it's up to the shop to find out what
 * happened.
 */
function merchantRecorder(request: MerchantPayRequest): PaymentRecorder {
  /** Includes the payer, so the record is found even if the user has switched accounts. */
  let key: string | undefined;
  return {
    save: async ({ txid }) => {
      // Rejects if the record can't be saved, and `key` then stays undefined, so `settle` changes
      // nothing.
      key = await recordMerchantBroadcast(request, txid);
    },
    mayResend: () => false,
    settle: (txid, outcome) => {
      // After any other outcome the record stays at "sending", which `merchantRecoveryUrl` reports
      // to the shop as "unknown".
      if (key && outcome === "submitted") {
        useMerchantPaymentRecoveryStore.getState().submitted(key, txid);
      }
    },
  };
}

/** Pays an order from the checkout page and takes the user back there. */
export function useMerchantPlugin(
  { request }: { request: MerchantPayRequest },
  { account, asset, terms }: OrderedPayment,
): PaymentPlugin {
  const { t } = useTranslation();
  const confirm = useConfirm();
  const { hasShop, returnTo, goBack } = useShopReturn();
  const recovery = usePreviousMerchantPayment(request);
  const { beginOperation, continueOnRoute } = usePaymentFlowGuard();
  // Starts out as false, so `sign` and `send` fail until `verified` has begun an operation.
  const isCurrent = useRef<() => boolean>(() => false);
  const isRecorded = supportsMerchantRecovery(request);
  // Kept in state because the recorder holds the record's key between `save` and `settle`. A
  // recorder created on each render could lose it in between.
  const [recording] = useState(() => merchantRecorder(request));
  const isInKelv = asset === "KELV";

  const createPlainRecorder = (): PaymentRecorder => ({
    ...plainRecorder({
      asset: isInKelv ? asset : asset.identifier,
      recipients: [{ recipient: terms.recipient, amount: terms.amount }],
      memo: memoInHex(terms.memo ?? ""),
      accountAddress: account.shortAddress ?? "",
      networkMode: accountNetworkMode(account),
    }),
    // Must come after the spread, since it replaces the plain recorder's own rule.
    mayResend: () => !hasExpired(request),
  });

  const assertNotExpired = async () => {
    // Orders expire by the shop's clock, which is unknown until the shop has responded to a request. Any response will
    // do.
    if (hasExpired(request) && !isServiceTimeKnown(request.merchantOrigin)) {
      // A failed request is ignored here. The expiry is then judged by the time known so far.
      await checkPayment(request).catch(() => undefined);
    }
    if (!hasExpired(request)) return;
    await confirm({
      title: t("miningBuy:expired.title"),
      message: t("miningBuy:expired.message"),
      confirmText: t("common:ok"),
    });
    useMiningPaymentStore.getState().setPendingRequest(null);
    goBack();
    // `showFailure` ignores this error, as the dialog has already told the user.
    throw new SilentError();
  };
  const validate = ({ amount, recipient, memo = "" }: PaymentTerms) =>
    validateMerchantPayment(request, {
      recipient,
      amountSubUnit: amount,
      memo,
      ...(isInKelv
        ? { unitScale: DIVIDE_AMOUNT, tokenName: "KELV" }
        : { unitScale: asset.unitScale, tokenName: asset.symbol, identifier: asset.identifier }),
    });
  const assertCurrent = () => {
    if (!isCurrent.current()) throw orderError("changed");
  };

  // With the shop's screen open, this screen stays until the page for this payment is ready.
  // `isBackAtShop` then ends it.
  const viewOrder = () => {
    if (recovery) resumeMerchantPayment(recovery);
    if (!hasShop) goBack();
  };
  const giveUp = () => {
    useMiningPaymentStore.getState().setPendingRequest(null);
    goBack();
  };
  const successResult = useMiningPaymentStore((state) => state.successResult);
  // The hashes must match, since the stored result may belong to another payment.
  const isBackAtShop =
    !!recovery &&
    successResult?.returnPageReady === true &&
    successResult.txHash === recovery.txHash;

  return {
    checks: {
      continue: assertNotExpired,
      verified: async (agreed) => {
        await assertNotExpired();
        continueOnRoute("sendProgress");
        isCurrent.current = beginOperation();
        assertMerchantNotSubmitted(request);
        // Payments in KELV skip this request; `sign` validates them too.
        if (!isInKelv) await validate(agreed);
      },
      sign: async (agreed) => {
        assertCurrent();
        await validate(agreed);
        // Checked again because the operation may have ended while the shop was answering.
        assertCurrent();
      },
      send: assertCurrent,
    },
    recorder: isRecorded ? recording : createPlainRecorder(),
    onPaid: ({ txHash }) => {
      const { returnUrl, tokenName } = request;
      const { pendingRequest, setSuccessResult, setPendingRequest } =
        useMiningPaymentStore.getState();
      setSuccessResult({ returnUrl, txHash, tokenName });
      // A request for a different order stays pending.
      if (pendingRequest?.orderId === request.orderId) setPendingRequest(null);
    },
    notice: recovery && (
      <MerchantPaymentRecoveryNotice recovery={recovery} onViewOrder={viewOrder} />
    ),
    isBlocked: !!recovery,
    onBack: hasShop && !isInKelv ? giveUp : undefined,
    end: isBackAtShop ? "leave" : undefined,
    receipt: { returnTo },
    showFailure: ({ error, rejectionMoment }) => {
      // The recovery notice already explains the failure.
      if (getMerchantRecovery(request)) return { at: "summary" };
      if (error instanceof SilentError || error instanceof JsonRpcFailure) return undefined;
      return isInKelv && rejectionMoment ? { at: "toast", text: messageOf(error) } : undefined;
    },
  };
}
