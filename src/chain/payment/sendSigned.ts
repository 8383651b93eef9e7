// Brings signed bytes to the node, and finds out what has become of them. Sending them again is no new payment: the
// chain takes a transaction in once. So they are kept until it is known that they were never sent, and that is known
// only when the node has refused them and then says twice that it has no such transaction.
import { createSingleFlight } from "@/base/async/singleFlight";
import { wait } from "@/base/async/wait";
import { NODE_ERROR } from "../node/methods";
import { JsonRpcFailure } from "../node/nodeClient";
import type { Outcome, PaymentRecorder, SignedPayment } from "./recorder";

type Sent = { txid?: string; timestamp?: number | string };

/** Both go to the node of the account and the network that have signed. */
export type SendingSteps = {
  send: (signed: SignedPayment) => Promise<Sent>;
  /** Nothing when the node says that it has no such transaction; fails when it doesn't say. */
  find: (txid: string) => Promise<Sent | undefined>;
};

export type SendingEnd =
  | { outcome: "submitted"; timestamp: number | string }
  | {
      outcome: "unknown" | "never sent";
      failure: unknown;
      /** The node says that it has no such transaction. */
      isMissing?: true;
    };

export type Pause = (ms: number) => Promise<void>;

/** A transaction that was taken in a moment ago may not show yet. */
const ASK_AGAIN_AFTER_MS = 5000;

/** Nothing when the node says twice that it has no such transaction. */
export const findSent = async <Found>(
  find: (txid: string) => Promise<Found | undefined>,
  txid: string,
  pause: Pause = wait,
): Promise<Found | undefined> =>
  (await find(txid)) ?? (await pause(ASK_AGAIN_AFTER_MS).then(() => find(txid)));

const OWN_CODES: readonly number[] = Object.values(NODE_ERROR);

/** An error of 500 or above may come from a gateway that has passed the request on, unless the node's own code tells. */
const isRefusal = (failure: unknown): failure is JsonRpcFailure =>
  failure instanceof JsonRpcFailure && (failure.status < 500 || OWN_CODES.includes(failure.code));

const submitted = ({ timestamp = Date.now() }: Sent): SendingEnd => ({
  outcome: "submitted",
  timestamp,
});

async function submit(
  { send, find }: SendingSteps,
  signed: SignedPayment,
  pause: Pause,
): Promise<SendingEnd> {
  const { txid } = signed;
  let refusal: JsonRpcFailure;
  try {
    const answer = await send(signed);
    if (answer.txid === txid) return submitted(answer);
    throw new Error("Transaction submission returned an unexpected transaction ID");
  } catch (failure) {
    if (!isRefusal(failure)) return { outcome: "unknown", failure };
    refusal = failure;
  }
  try {
    const found = await findSent(find, txid, pause);
    if (!found) return { outcome: "never sent", failure: refusal };
    if (found.txid === txid) return submitted(found);
  } catch {
    // Nobody has told.
  }
  return { outcome: "unknown", failure: refusal };
}

/** The run has to wait for it, and what fails here changes nothing about the payment. */
export async function tellRecorder<Txid>(
  recorder: { settle: (txid: Txid, outcome: Outcome) => unknown } | undefined,
  txid: Txid,
  outcome: Outcome,
): Promise<void> {
  try {
    await recorder?.settle(txid, outcome);
  } catch (error) {
    console.warn("[payment] the outcome could not be noted:", String(error));
  }
}

// A second run that sends the same bytes meanwhile could hear "refused" and pay anew, though the first gets through.
const oncePerTransaction = createSingleFlight<SendingEnd>();

type Sending = { recorder?: PaymentRecorder; pause?: Pause };

export async function sendSigned(
  steps: SendingSteps,
  signed: SignedPayment,
  { recorder, pause = wait }: Sending = {},
): Promise<SendingEnd> {
  const end = await oncePerTransaction(signed.txid, () => submit(steps, signed, pause));
  await tellRecorder(recorder, signed.txid, end.outcome);
  return end;
}

/** Only asks the node for a transaction. One that it doesn't have may still be on its way. */
export async function lookUp(
  { find }: Pick<SendingSteps, "find">,
  txid: string,
  {
    recorder,
    reason = new Error("The payment may still be on its way"),
  }: Sending & { reason?: unknown } = {},
): Promise<SendingEnd> {
  let end: SendingEnd = { outcome: "unknown", failure: reason };
  try {
    const found = await find(txid);
    if (found?.txid === txid) end = submitted(found);
    else if (!found) end = { outcome: "unknown", failure: reason, isMissing: true };
  } catch (failure) {
    end = { outcome: "unknown", failure };
  }
  await tellRecorder(recorder, txid, end.outcome);
  return end;
}

/** For bytes whose outcome is unknown, unless their recorder forbids it: its order has expired, say. */
export async function sendAgain(
  steps: SendingSteps,
  signed: SignedPayment,
  { recorder, pause }: Sending = {},
): Promise<SendingEnd> {
  try {
    const isAllowed = (await recorder?.mayResend?.(signed)) ?? true;
    if (!isAllowed) return await lookUp(steps, signed.txid, { recorder });
  } catch (reason) {
    return lookUp(steps, signed.txid, { recorder, reason });
  }
  return sendSigned(steps, signed, { recorder, pause });
}
