// The one way of money out of a main-chain account: make a transaction, sign it, send it. It promises that a
// payment whose answer was lost is never paid a second time. Once a send has begun, whatever came of it, the
// signed bytes are kept, and the next try sends those same bytes. Only when it is known that they were never
// sent may another transaction take their place.
import { retry } from "@/base/async/retry";
import { createSerialQueue } from "@/base/async/serialQueue";
import { createSingleFlight } from "@/base/async/singleFlight";
import type { PaymentRecorder, SignedPayment } from "./recorder";
import {
  resend,
  sendSigned,
  notifyRecorder,
  type Pause,
  type SubmitResult,
  type SendingSteps,
} from "./sendSigned";

/** 0: being made, 1: being signed, 2: signed and being sent. */
export type PaymentStep = 0 | 1 | 2;

/** What a payment asks of the node. All of it goes to the node and the account that the run began with. */
export type PaymentSteps<Made> = SendingSteps & {
  make: () => Promise<Made>;
  sign: (made: Made) => Promise<SignedPayment>;
};

/** For a payment that belongs to no order: nothing but the user tells it from an equal one of before. */
export type PlainRecorder = PaymentRecorder & {
  /** An equal payment whose success the user has not seen. */
  findEarlier: () => Promise<SignedPayment | undefined>;
  /** The user hears of it now. */
  forget: (txid: string) => unknown;
};

export type PaymentCallbacks = {
  onStep?: (step: PaymentStep) => void;
  /** Throws when the account or the network is no longer the one that the run began with. */
  checkCurrent?: () => void;
  // Each of the three may end the run before the next call to the node by throwing. None is asked when bytes are
  // sent again.
  onBeforeMake?: () => unknown;
  onBeforeSign?: () => unknown;
  onBeforeSend?: (signed: SignedPayment) => unknown;
  recorder?: PaymentRecorder | PlainRecorder;
};

export type PaymentResult = {
  signed: SignedPayment;
  sendResult: { txHash: string; timestamp: number | string };
};

/** An equal payment of before has arrived, and nothing was paid now. The next run pays. */
export class AlreadyPaidError extends Error {
  override readonly name = "AlreadyPaidError";

  constructor() {
    super("An equal payment has been made before");
  }
}

type PaymentState<Made> = {
  key: string;
  made?: Made;
  signed?: SignedPayment;
  /** A send has begun, and the node has not said what became of it. */
  isOutcomeUnknown?: boolean;
  /** They are those of an earlier payment, and it is not known yet whether that one has arrived. */
  isEarlier?: boolean;
  result?: PaymentResult;
};

type Options = {
  /** What was made and signed is used again after a callback or a check has stopped the run. */
  keepsMade?: boolean;
  pause?: Pause;
};

/** For calls that may be repeated without harm, such as making a transaction: three tries, a second apart. */
export const retryStep = <T>(step: () => Promise<T>): Promise<T> =>
  retry(step, { delays: [1000, 1000] });

/**
 * Keeps one payment. `run` with the same key goes on with it: after a success it gives the result again and
 * sends nothing, while a run is under way it joins that one.
 */
export function createPayment<Made>({ keepsMade = false, pause }: Options = {}) {
  let current: PaymentState<Made> = { key: "" };
  const join = createSingleFlight<PaymentResult>();
  const inTurn = createSerialQueue();

  const forget = (payment: PaymentState<Made>) => {
    payment.made = payment.signed = undefined;
    payment.isOutcomeUnknown = payment.isEarlier = false;
  };

  const finish = (
    payment: PaymentState<Made>,
    signed: SignedPayment,
    result: SubmitResult,
  ): PaymentResult => {
    if (result.outcome !== "unknown") forget(payment);
    if (result.outcome !== "submitted") throw result.failure;
    const { timestamp } = result;
    payment.result = { signed, sendResult: { txHash: signed.txid, timestamp } };
    return payment.result;
  };

  /** Bytes that may be on their way are only sent. Nothing when they never were, and another payment may follow. */
  const resumeSending = async (
    payment: PaymentState<Made>,
    signed: SignedPayment,
    steps: PaymentSteps<Made>,
    { recorder, onStep }: PaymentCallbacks,
  ): Promise<PaymentResult | undefined> => {
    onStep?.(2);
    const result = await resend(steps, signed, { recorder, pause });
    // An order may have changed since it was checked: its next payment begins with the user.
    const hasOrder = recorder && !("findEarlier" in recorder);
    if (result.outcome !== "never sent" || hasOrder) return finish(payment, signed, result);
    forget(payment);
    return undefined;
  };

  const makeNewPayment = async (
    payment: PaymentState<Made>,
    steps: PaymentSteps<Made>,
    callbacks: PaymentCallbacks,
  ): Promise<PaymentResult> => {
    const { recorder, onStep } = callbacks;
    const runCallback = async (callback: (() => unknown) | undefined) => {
      callbacks.checkCurrent?.();
      await callback?.();
      callbacks.checkCurrent?.();
    };
    onStep?.(0);
    await runCallback(callbacks.onBeforeMake);
    const made = (payment.made ??= await steps.make());
    await runCallback(callbacks.onBeforeSign);
    onStep?.(1);
    const signed = (payment.signed ??= await steps.sign(made).catch((error: unknown) => {
      forget(payment);
      throw error;
    }));
    onStep?.(2);
    try {
      await runCallback(() => callbacks.onBeforeSend?.(signed));
      await runCallback(() => recorder?.save(signed));
    } catch (reason) {
      await notifyRecorder(recorder, signed.txid, "never sent");
      throw reason;
    }
    payment.isOutcomeUnknown = true;
    return finish(payment, signed, await sendSigned(steps, signed, { recorder, pause }));
  };

  /** What the user asks for may be what he has paid a while ago, without having seen it succeed. */
  const checkEarlierPayment = async (
    payment: PaymentState<Made>,
    { find }: PaymentSteps<Made>,
    { findEarlier, forget: forgetEarlier }: PlainRecorder,
    onStep: PaymentCallbacks["onStep"],
  ) => {
    if (!payment.isOutcomeUnknown) {
      const earlier = await findEarlier();
      if (earlier)
        Object.assign(payment, { signed: earlier, isOutcomeUnknown: true, isEarlier: true });
    }
    if (!payment.isEarlier || !payment.signed) return;
    onStep?.(2);
    const { txid } = payment.signed;
    if ((await find(txid))?.txid === txid) {
      forget(payment);
      await forgetEarlier(txid);
      throw new AlreadyPaidError();
    }
    payment.isEarlier = false;
  };

  const run = async (
    payment: PaymentState<Made>,
    steps: PaymentSteps<Made>,
    callbacks: PaymentCallbacks,
  ): Promise<PaymentResult> => {
    const { recorder } = callbacks;
    if (recorder && "findEarlier" in recorder)
      await checkEarlierPayment(payment, steps, recorder, callbacks.onStep);
    const { isOutcomeUnknown, signed } = payment;
    const result =
      isOutcomeUnknown && signed
        ? await resumeSending(payment, signed, steps, callbacks)
        : undefined;
    return result ?? makeNewPayment(payment, steps, callbacks);
  };

  return {
    run: (
      key: string,
      steps: PaymentSteps<Made>,
      callbacks: PaymentCallbacks = {},
    ): Promise<PaymentResult> =>
      join(key, () =>
        inTurn(async () => {
          if (current.key !== key) current = { key };
          const payment = current;
          if (payment.result) {
            callbacks.onStep?.(2);
            return payment.result;
          }
          try {
            return await run(payment, steps, callbacks);
          } catch (error) {
            if (!payment.isOutcomeUnknown && !keepsMade) forget(payment);
            throw error;
          }
        }),
      ),
    /** The payment is over for the user: the next run pays anew, whatever became of this one. */
    reset: () => {
      current = { key: "" };
    },
    /** Whether it is open if the payment was sent. */
    isOutcomeUnknown: () => current.isOutcomeUnknown === true,
  };
}
