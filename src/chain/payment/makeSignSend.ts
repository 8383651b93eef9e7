// The one way of money out of a main-chain account: make a transaction, sign it, send it. It promises that a
// payment whose answer was lost is never paid a second time. Once a send has begun, whatever came of it, the
// signed bytes are kept, and the next try sends those same bytes. Only when the node says twice that it does
// not know the transaction, was it never sent and may another one take its place.
import { retry } from "@/base/async/retry";
import { createSerialQueue } from "@/base/async/serialQueue";
import { createSingleFlight } from "@/base/async/singleFlight";
import { wait } from "@/base/async/wait";
import { JsonRpcFailure } from "../node/nodeClient";

/** 0: being made, 1: being signed, 2: signed and being sent. */
export type PaymentStep = 0 | 1 | 2;

/** What a payment asks of the node. All of it goes to the node and the account that the run began with. */
export type PaymentSteps<Made, Signed extends { txid: string }> = {
  make: () => Promise<Made>;
  sign: (made: Made) => Promise<Signed>;
  send: (signed: Signed) => Promise<{ txid?: string; timestamp?: number | string }>;
  /** Nothing when the node says that it has no such transaction; fails when it doesn't say. */
  find: (txid: string) => Promise<{ txid: string; timestamp?: number | string } | undefined>;
};

export type PaymentWatch<Signed> = {
  onStep?: (step: PaymentStep) => void;
  /** Throws when the account or the network is no longer the one that the run began with. */
  checkCurrent?: () => void;
  // Each of the three may end the run before the next call to the node by throwing.
  onBeforeMake?: () => unknown;
  onBeforeSign?: () => unknown;
  /** The last moment to write down what is about to be sent. */
  onBeforeSend?: (signed: Signed) => unknown;
  /** "unknown": the payment may be on its way. What this throws is ignored. */
  onBroadcastResult?: (txid: string, outcome: "submitted" | "unknown") => unknown;
};

export type PaymentResult<Made, Signed> = {
  makeResult: Made;
  signResult: Signed;
  sendResult: { txHash: string; timestamp: number | string };
};

type Kept<Made, Signed> = {
  key: string;
  made?: Made;
  signed?: Signed;
  /** A send has begun, and the node has not said what became of it. */
  isOpen?: boolean;
  result?: PaymentResult<Made, Signed>;
};

type Options = {
  /** A made transaction is used again after a callback or a check has stopped the run. */
  keepsMade?: boolean;
  pause?: (ms: number) => Promise<void>;
};

/** A transaction that was taken in a moment ago may not show yet. */
const ASK_AGAIN_AFTER_MS = 5000;

/** For calls that may be repeated without harm, such as making a transaction: three tries, a second apart. */
export const retryStep = <T>(step: () => Promise<T>): Promise<T> =>
  retry(step, { delays: [1000, 1000] });

/** Nothing when the node says twice that it has no such transaction: then it was never sent. */
export const findSent = async <Found>(
  find: (txid: string) => Promise<Found | undefined>,
  txid: string,
  pause: (ms: number) => Promise<void> = wait,
): Promise<Found | undefined> =>
  (await find(txid)) ?? (await pause(ASK_AGAIN_AFTER_MS).then(() => find(txid)));

type Submission =
  | { outcome: "sent"; timestamp: number | string }
  | { outcome: "never sent" | "open"; failure: unknown };

/** Sends the signed bytes. When the node refuses them, it is asked whether it has the transaction all the same. */
async function submit<Made, Signed extends { txid: string }>(
  { send, find }: PaymentSteps<Made, Signed>,
  signed: Signed,
  pause: (ms: number) => Promise<void>,
): Promise<Submission> {
  const { txid } = signed;
  const isOwn = (answer: { txid?: string; timestamp?: number | string }) => answer.txid === txid;
  let refusal: JsonRpcFailure;
  try {
    const answer = await send(signed);
    if (isOwn(answer)) return { outcome: "sent", timestamp: answer.timestamp ?? Date.now() };
    throw new Error("Transaction submission returned an unexpected transaction ID");
  } catch (failure) {
    if (!(failure instanceof JsonRpcFailure)) return { outcome: "open", failure };
    refusal = failure;
  }
  try {
    const found = await findSent(find, txid, pause);
    if (!found) return { outcome: "never sent", failure: refusal };
    if (isOwn(found)) return { outcome: "sent", timestamp: found.timestamp ?? Date.now() };
  } catch {
    // Nobody has told.
  }
  return { outcome: "open", failure: refusal };
}

/**
 * Keeps one payment. `run` with the same key goes on with it: after a success it gives the result again and
 * sends nothing, while a run is under way it joins that one.
 */
export function createPayment<Made, Signed extends { txid: string }>({
  keepsMade = false,
  pause = wait,
}: Options = {}) {
  let kept: Kept<Made, Signed> = { key: "" };
  const join = createSingleFlight<PaymentResult<Made, Signed>>();
  const inTurn = createSerialQueue();

  const forget = (payment: Kept<Made, Signed>) => {
    payment.made = payment.signed = undefined;
    payment.isOpen = false;
  };

  const run = async (
    payment: Kept<Made, Signed>,
    steps: PaymentSteps<Made, Signed>,
    watch: PaymentWatch<Signed>,
  ): Promise<PaymentResult<Made, Signed>> => {
    const passing = async (callback: (() => unknown) | undefined) => {
      watch.checkCurrent?.();
      await callback?.();
      watch.checkCurrent?.();
    };
    const report = async (txid: string, outcome: "submitted" | "unknown") => {
      try {
        await watch.onBroadcastResult?.(txid, outcome);
      } catch (error) {
        console.warn("[payment] the outcome could not be noted:", String(error));
      }
    };
    // Signed bytes that may be on their way are only sent, never made or signed again.
    const isRepeat = payment.isOpen === true;
    const tell = (step: PaymentStep) => watch.onStep?.(isRepeat ? 2 : step);

    tell(0);
    await passing(watch.onBeforeMake);
    const made = (payment.made ??= await steps.make());
    await passing(watch.onBeforeSign);
    tell(1);
    const signed = (payment.signed ??= await steps.sign(made).catch((failure: unknown) => {
      forget(payment);
      throw failure;
    }));
    tell(2);
    await passing(() => watch.onBeforeSend?.(signed));

    payment.isOpen = true;
    const end = await submit(steps, signed, pause);
    if (end.outcome === "never sent") {
      forget(payment);
      if (isRepeat) return run(payment, steps, watch);
    }
    if (end.outcome !== "sent") {
      await report(signed.txid, "unknown");
      throw end.failure;
    }
    const { timestamp } = end;
    payment.isOpen = false;
    payment.result = {
      makeResult: made,
      signResult: signed,
      sendResult: { txHash: signed.txid, timestamp },
    };
    await report(signed.txid, "submitted");
    return payment.result;
  };

  return {
    run: (
      key: string,
      steps: PaymentSteps<Made, Signed>,
      watch: PaymentWatch<Signed> = {},
    ): Promise<PaymentResult<Made, Signed>> =>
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
