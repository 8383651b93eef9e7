// Every transaction of a DAZ account goes through here: it's made, signed, and sent. Even if a response is lost, the
// user never pays twice. Once a send has started, the signed transaction is kept, and the next attempt sends the same
// bytes. Another transaction may only be made once it's certain that the node never accepted the first one.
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

/** The node calls of a payment. All of them must use the account and the network that the run started with. */
export type PaymentSteps<Made> = SendingSteps & {
  make: () => Promise<Made>;
  sign: (made: Made) => Promise<SignedPayment>;
};

/**
 * For payments that don't belong to an order. Only the user can say whether an identical one is meant to be a new
 * payment.
 */
export type PlainRecorder = PaymentRecorder & {
  /** Finds an identical payment that may have gone through without the user knowing. */
  findEarlier: () => Promise<SignedPayment | undefined>;
  /** Called when the user is about to be told that the earlier payment has arrived. */
  forget: (txid: string) => unknown;
};

export type PaymentCallbacks = {
  onStep?: (step: PaymentStep) => void;
  /** Throws if the account or the network has changed since the run started. */
  checkCurrent?: () => void;
  // Each of these three can throw to stop the run before the next call to the node. None of them is called when a
  // transaction is sent again.
  onBeforeMake?: () => unknown;
  onBeforeSign?: () => unknown;
  onBeforeSend?: (signed: SignedPayment) => unknown;
  recorder?: PaymentRecorder | PlainRecorder;
};

export type PaymentResult = {
  signed: SignedPayment;
  sendResult: { txHash: string; timestamp: number | string };
};

/** An identical, earlier payment has arrived, so nothing was paid this time. The next run makes a new payment. */
export class AlreadyPaidError extends Error {
  override readonly name = "AlreadyPaidError";

  constructor() {
    super(
      "An identical payment already went through. Check your transaction history before you pay again.",
    );
  }
}

type PaymentState<Made> = {
  key: string;
  made?: Made;
  signed?: SignedPayment;
  /** A send has started, and it isn't known whether the transaction arrived. */
  isOutcomeUnknown?: boolean;
  /** `signed` belongs to an earlier payment, and the node hasn't said yet whether that one arrived. */
  isEarlier?: boolean;
  result?: PaymentResult;
};

type Options = {
  /** If a callback or a check stops a run, the next run uses the same transaction. */
  keepsMade?: boolean;
  pause?: Pause;
};

/** For calls that are safe to repeat, such as making a transaction. Tries three times, one second apart. */
export const retryStep = <T>(step: () => Promise<T>): Promise<T> =>
  retry(step, { delays: [1000, 1000] });

/**
 * Holds one payment. Calling `run` again with the same key continues that payment: during a run, the call joins it, and
 * after a success, it returns the same result without sending anything.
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

  /**
   * Sends a transaction with an unknown outcome again. Returns undefined if the node never accepted it, and a new one
   * may be made.
   */
  const resumeSending = async (
    payment: PaymentState<Made>,
    signed: SignedPayment,
    steps: PaymentSteps<Made>,
    { recorder, onStep }: PaymentCallbacks,
  ): Promise<PaymentResult | undefined> => {
    onStep?.(2);
    const result = await resend(steps, signed, { recorder, pause });
    // An order may have changed since it was checked, so only the user can start a new payment for it.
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

  /**
   * Throws `AlreadyPaidError` if the user is repeating a payment that has arrived, but whose success they never saw.
   */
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
    /**
     * Gives up the current payment, no matter what became of it. The next run makes a new one, unless a `PlainRecorder`
     * still finds this one.
     */
    reset: () => {
      current = { key: "" };
    },
    isOutcomeUnknown: () => current.isOutcomeUnknown === true,
  };
}
