// One payment of a QR order, from the user's final confirmation to its outcome. Until the transaction is sent, the
// steps keep checking that the order, the payer, and (for TOVI) the fee are still what the user confirmed.
import { messageOf } from "@/base/errors/messageOf";
import type { PaymentRecorder } from "@/chain/payment/recorder";
import type { PaymentPlugin, PaymentTerms } from "@/chain/payment/confirm/plugin";
import type { PaymentTransfer } from "../paymentTransfer";
import { orderError } from "../orderError";
import { assertPcQrContext, waitForPcQrConfiguration } from "./context";
import { usePcQrPaymentStore } from "./journal";
import { recordPcQrBroadcastResult, restorePcQrPaymentRequest } from "./notification";
import {
  isQuoteExpired,
  pcQrPaymentKey,
  type PcQrFeeSelection,
  type PcQrPaymentRecord,
} from "./record";
import {
  assertPcQrTransaction,
  toUserError,
  validatePcQrTransfer,
  type TokenDetails,
} from "./validation";

/** Where payments in KELV and TOVI differ. Each function throws if the payment can no longer be made as agreed. */
export type PcQrAsset = {
  unitScale: number;
  /** The fee in the terms, if it still applies. Missing for orders in KELV, whose fee isn't checked here. */
  feeOf?: (terms: PaymentTerms) => PcQrFeeSelection;
  /** Fetches the token's current details from the node. */
  readToken?: () => Promise<TokenDetails>;
  checkBalance?: (terms: PaymentTerms, fee: PcQrFeeSelection) => Promise<void>;
};

type Steps = Pick<PaymentPlugin, "checks"> & {
  recorder: PaymentRecorder;
  /** Sets the function that reports whether the user is still in this payment. Without it, nothing is paid. */
  watch: (isCurrent: () => boolean) => void;
};

export function createPcQrPayment(payment: PcQrPaymentRecord, asset: PcQrAsset): Steps {
  let isCurrent = () => false;
  const { context, snapshot, session } = payment;
  const { currency, identifier } = snapshot.quote;
  const key = pcQrPaymentKey(payment);
  /** The merchant's latest response before signing, and the transfer that was checked against it. */
  let validated: { record: PcQrPaymentRecord; transfer: PaymentTransfer } | undefined;
  let agreed: PaymentTerms | undefined;

  const assertCurrent = () => {
    if (!isCurrent()) throw orderError("changed");
    assertPcQrContext(context);
  };
  const transferOf = ({ amount, recipient, memo = "" }: PaymentTerms): PaymentTransfer => ({
    recipient,
    amountSubUnit: amount,
    unitScale: asset.unitScale,
    tokenName: currency,
    identifier,
    memo,
  });
  const bindingOf = (fee: PcQrFeeSelection) =>
    JSON.stringify([session.sessionId, snapshot.paymentId, fee]);

  /**
   * Throws if the user has left, or if the account, the network, or the fee has changed. Sends no requests, but may wait
   * for the remote configuration to load.
   */
  const prepare = async (terms: PaymentTerms) => {
    assertCurrent();
    if (asset.feeOf) await waitForPcQrConfiguration(context);
    assertCurrent();
    const fee = asset.feeOf?.(terms);
    if (fee && terms.bindingKey !== undefined && terms.bindingKey !== bindingOf(fee)) {
      throw orderError("changed");
    }
    return fee;
  };
  const begin = async (terms: PaymentTerms) => {
    validated = undefined;
    const fee = await prepare(terms);
    assertPcQrTransaction(payment, transferOf(terms));
    return fee && { bindingKey: bindingOf(fee) };
  };

  const validate = async (terms: PaymentTerms) => {
    await prepare(terms);
    const transfer = transferOf(terms);
    const token = await asset.readToken?.();
    const request = await restorePcQrPaymentRequest(payment);
    assertCurrent();
    validated = {
      record: await validatePcQrTransfer(request, context, transfer, token),
      transfer,
    };
    await prepare(terms);
    agreed = terms;
  };

  const lock = async (txid: string) => {
    const terms = agreed;
    if (!validated || !terms) throw orderError("changed");
    const { record, transfer } = validated;
    const fee = await prepare(terms);
    assertPcQrTransaction(record, transfer);
    const isUnchanged = () => {
      try {
        assertCurrent();
        asset.feeOf?.(terms);
        return true;
      } catch {
        return false;
      }
    };
    await usePcQrPaymentStore.beginBroadcast(key, txid.toLowerCase(), isUnchanged, fee);
    // From here on, the order counts as possibly paid, even if the next checks fail.
    await prepare(terms);
    if (isQuoteExpired(record)) throw orderError("expired");
  };

  /** Replaces the journal's error codes with messages for the user. */
  const withUserErrors =
    <Args extends unknown[], T>(step: (...args: Args) => Promise<T>) =>
    async (...args: Args): Promise<T> => {
      try {
        return await step(...args);
      } catch (error) {
        const userError = toUserError(error);
        throw messageOf(userError) ? userError : orderError("unavailable");
      }
    };

  return {
    watch: (isStillCurrent) => {
      isCurrent = isStillCurrent;
    },
    checks: {
      confirm: withUserErrors(begin),
      verified: withUserErrors(begin),
      make: withUserErrors(async (terms) => {
        const fee = await prepare(terms);
        if (!fee) return;
        await asset.checkBalance?.(terms, fee);
        await prepare(terms);
      }),
      sign: withUserErrors(validate),
    },
    recorder: {
      save: withUserErrors(({ txid }) => lock(txid)),
      // If the outcome is unknown, it's up to the merchant to find out what happened.
      mayResend: () => false,
      settle: async (signedTxid, outcome) => {
        await usePcQrPaymentStore.hydrate();
        const known = usePcQrPaymentStore.getState().records[key];
        // If the transaction wasn't saved, it didn't lock the order, so there's no outcome to record.
        if (known?.txid !== signedTxid.toLowerCase()) return;
        // Even a transaction that the node rejected may have been passed on, and could still be mined.
        const reportedOutcome = outcome === "submitted" ? "submitted" : "unknown";
        await recordPcQrBroadcastResult(known, signedTxid, reportedOutcome);
      },
    },
  };
}
