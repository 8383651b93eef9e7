// One payment of an order by code, from the user's last word to what became of it. At each step it asks anew whether
// everything still is as he has confirmed it: the order, the payer, the remote configuration and the fee.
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

/** In what KELV and the payment token differ. Each function throws when something is not as it was. */
export type PcQrAsset = {
  unitScale: number;
  /** The fee that the terms name, if it still is in force; nothing where the order doesn't care. */
  feeOf?: (terms: PaymentTerms) => PcQrFeeSelection;
  /** As the node has it now. */
  readToken?: () => Promise<TokenDetails>;
  checkBalance?: (terms: PaymentTerms, fee: PcQrFeeSelection) => Promise<void>;
};

type Steps = Pick<PaymentPlugin, "checks"> & {
  recorder: PaymentRecorder;
  /** Whether the user is still there and has begun nothing else; until it is told, nothing is paid. */
  watch: (isCurrent: () => boolean) => void;
};

export function createPcQrPayment(payment: PcQrPaymentRecord, asset: PcQrAsset): Steps {
  let isCurrent = () => false;
  const { context, snapshot, session } = payment;
  const { currency, identifier } = snapshot.quote;
  const key = pcQrPaymentKey(payment);
  /** What the merchant has said right before the signing, and the transfer that was held against it. */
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

  /** All that can be told without asking anybody but the remote configuration. */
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
    // From here on the order counts as possibly paid, also when it stops right now.
    await prepare(terms);
    if (isQuoteExpired(record)) throw orderError("expired");
  };

  /** The journal's codes are no words for a user. */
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
      // The merchant settles what is in doubt.
      mayResend: () => false,
      settle: async (signedTxid, outcome) => {
        await usePcQrPaymentStore.hydrate();
        const known = usePcQrPaymentStore.getState().records[key];
        // What was not written down has locked nothing.
        if (known?.txid !== signedTxid.toLowerCase()) return;
        // Even a transaction that the node has refused may have been passed on and be listed later.
        const reportedOutcome = outcome === "submitted" ? "submitted" : "unknown";
        await recordPcQrBroadcastResult(known, signedTxid, reportedOutcome);
      },
    },
  };
}
