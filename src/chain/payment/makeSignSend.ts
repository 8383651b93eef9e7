// The one way of money out of a main-chain account: make a transaction, sign it, send it. It promises that a
// payment whose answer was lost is never paid a second time. Once a send has begun, whatever came of it, the
// signed bytes are kept, and the next try sends those same bytes. Only when it is known that they were never
// sent may another transaction take their place.
import { retry } from "@/base/async/retry";
import { createSerialQueue } from "@/base/async/serialQueue";
import { createSingleFlight } from "@/base/async/singleFlight";
import type { PaymentRecorder, SignedPayment } from "./recorder";
import {
  sendAgain,
  sendSigned,
  tellRecorder,
  type Pause,
  type SendingEnd,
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

export type PaymentWatch = {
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
export class AlreadyPaid extends Error {
  override readonly name = "AlreadyPaid";

  constructor() {
    super("An equal payment has been made before");
  }
}

type Kept<Made> = {
  key: string;
  made?: Made;
  signed?: SignedPayment;
  /** A send has begun, and the node has not said what became of it. */
  isOpen?: boolean;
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
  let kept: Kept<Made> = { key: "" };
  const join = createSingleFlight<PaymentResult>();
  const inTurn = createSerialQueue();

  const forget = (payment: Kept<Made>) => {
    payment.made = payment.signed = undefined;
    payment.isOpen = payment.isEarlier = false;
  };

  const finish = (payment: Kept<Made>, signed: SignedPayment, end: SendingEnd): PaymentResult => {
    if (end.outcome !== "unknown") forget(payment);
    if (end.outcome !== "submitted") throw end.failure;
    const { timestamp } = end;
    payment.result = { signed, sendResult: { txHash: signed.txid, timestamp } };
    return payment.result;
  };

  /** Bytes that may be on their way are only sent. Nothing when they never were, and another payment may follow. */
  const goOn = async (
    payment: Kept<Made>,
    signed: SignedPayment,
    steps: PaymentSteps<Made>,
    { recorder, onStep }: PaymentWatch,
  ): Promise<PaymentResult | undefined> => {
    onStep?.(2);
    const end = await sendAgain(steps, signed, { recorder, pause });
    // An order may have changed since it was checked: its next payment begins with the user.
    const hasOrder = recorder && !("findEarlier" in recorder);
    if (end.outcome !== "never sent" || hasOrder) return finish(payment, signed, end);
    forget(payment);
    return undefined;
  };

  const payAnew = async (
    payment: Kept<Made>,
    steps: PaymentSteps<Made>,
    watch: PaymentWatch,
  ): Promise<PaymentResult> => {
    const { recorder, onStep } = watch;
    const passing = async (callback: (() => unknown) | undefined) => {
      watch.checkCurrent?.();
      await callback?.();
      watch.checkCurrent?.();
    };
    onStep?.(0);
    await passing(watch.onBeforeMake);
    const made = (payment.made ??= await steps.make());
    await passing(watch.onBeforeSign);
    onStep?.(1);
    const signed = (payment.signed ??= await steps.sign(made).catch((failure: unknown) => {
      forget(payment);
      throw failure;
    }));
    onStep?.(2);
    try {
      await passing(() => watch.onBeforeSend?.(signed));
      await passing(() => recorder?.save(signed));
    } catch (reason) {
      await tellRecorder(recorder, signed.txid, "never sent");
      throw reason;
    }
    payment.isOpen = true;
    return finish(payment, signed, await sendSigned(steps, signed, { recorder, pause }));
  };

  /** What the user asks for may be what he has paid a while ago, without having seen it succeed. */
  const lookBack = async (
    payment: Kept<Made>,
    { find }: PaymentSteps<Made>,
    { findEarlier, forget: forgetEarlier }: PlainRecorder,
    onStep: PaymentWatch["onStep"],
  ) => {
    if (!payment.isOpen) {
      const earlier = await findEarlier();
      if (earlier) Object.assign(payment, { signed: earlier, isOpen: true, isEarlier: true });
    }
    if (!payment.isEarlier || !payment.signed) return;
    onStep?.(2);
    const { txid } = payment.signed;
    if ((await find(txid))?.txid === txid) {
      forget(payment);
      await forgetEarlier(txid);
      throw new AlreadyPaid();
    }
    payment.isEarlier = false;
  };

  const run = async (
    payment: Kept<Made>,
    steps: PaymentSteps<Made>,
    watch: PaymentWatch,
  ): Promise<PaymentResult> => {
    const { recorder } = watch;
    if (recorder && "findEarlier" in recorder)
      await lookBack(payment, steps, recorder, watch.onStep);
    const { isOpen, signed } = payment;
    const result = isOpen && signed ? await goOn(payment, signed, steps, watch) : undefined;
    return result ?? payAnew(payment, steps, watch);
  };

  return {
    run: (
      key: string,
      steps: PaymentSteps<Made>,
      watch: PaymentWatch = {},
    ): Promise<PaymentResult> =>
      join(key, () =>
        inTurn(async () => {
          if (kept.key !== key) kept = { key };
          const payment = kept;
          if (payment.result) {
            watch.onStep?.(2);
            return payment.result;
          }
          try {
            return await run(payment, steps, watch);
          } catch (failure) {
            if (!payment.isOpen && !keepsMade) forget(payment);
            throw failure;
          }
        }),
      ),
    /** The payment is over for the user: the next run pays anew, whatever became of this one. */
    reset: () => {
      kept = { key: "" };
    },
    /** Whether it is open if the payment was sent. */
    isOpen: () => kept.isOpen === true,
  };
}
