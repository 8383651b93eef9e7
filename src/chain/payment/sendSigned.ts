// Brings signed bytes to the node, and finds out what has become of them. Sending them again is no new payment: the
// chain takes a transaction in once. So they are kept until it is known that they were never sent, and that is known
// only when the node has refused them and then says twice that it has no such transaction.
import { createSingleFlight } from "@/base/async/singleFlight";
import { wait } from "@/base/async/wait";
import { NODE_ERROR } from "../node/methods";
import { JsonRpcFailure } from "../node/nodeClient";
import type { Outcome, PaymentRecorder, SignedPayment } from "./recorder";

type SendResponse = { txid?: string; timestamp?: number | string };

/** Both go to the node of the account and the network that have signed. */
export type SendingSteps = {
  send: (signed: SignedPayment) => Promise<SendResponse>;
  /** Nothing when the node says that it has no such transaction; fails when it doesn't say. */
  find: (txid: string) => Promise<SendResponse | undefined>;
};

export type SubmitResult =
  | { outcome: "submitted"; timestamp: number | string }
  | {
      outcome: "unknown" | "never sent";
      failure: unknown;
      /** The node says that it has no such transaction. */
      isMissing?: true;
    };

export type Pause = (ms: number) => Promise<void>;

/** A transaction that was taken in a moment ago may not show yet. */
const FIND_RETRY_DELAY_MS = 5000;

/** Nothing when the node says twice that it has no such transaction. */
export const findSent = async <Found>(
  find: (txid: string) => Promise<Found | undefined>,
  txid: string,
  pause: Pause = wait,
): Promise<Found | undefined> =>
  (await find(txid)) ?? (await pause(FIND_RETRY_DELAY_MS).then(() => find(txid)));

const NODE_ERROR_CODES: readonly number[] = Object.values(NODE_ERROR);

/** An error of 500 or above may come from a gateway that has passed the request on, unless the node's own code tells. */
const isNodeRejection = (error: unknown): error is JsonRpcFailure =>
  error instanceof JsonRpcFailure && (error.status < 500 || NODE_ERROR_CODES.includes(error.code));

const submitted = ({ timestamp = Date.now() }: SendResponse): SubmitResult => ({
  outcome: "submitted",
  timestamp,
});

async function submit(
  { send, find }: SendingSteps,
  signed: SignedPayment,
  pause: Pause,
): Promise<SubmitResult> {
  const { txid } = signed;
  let rejection: JsonRpcFailure;
  try {
    const answer = await send(signed);
    if (answer.txid === txid) return submitted(answer);
    throw new Error("Transaction submission returned an unexpected transaction ID");
  } catch (failure) {
    if (!isNodeRejection(failure)) return { outcome: "unknown", failure };
    rejection = failure;
  }
  try {
    const found = await findSent(find, txid, pause);
    if (!found) return { outcome: "never sent", failure: rejection };
    if (found.txid === txid) return submitted(found);
  } catch {
    // Nobody has told.
  }
  return { outcome: "unknown", failure: rejection };
}

/** The run has to wait for it, and what fails here changes nothing about the payment. */
export async function notifyRecorder<Txid>(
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
const oncePerTransaction = createSingleFlight<SubmitResult>();

type SendingOptions = { recorder?: PaymentRecorder; pause?: Pause };

export async function sendSigned(
  steps: SendingSteps,
  signed: SignedPayment,
  { recorder, pause = wait }: SendingOptions = {},
): Promise<SubmitResult> {
  const result = await oncePerTransaction(signed.txid, () => submit(steps, signed, pause));
  await notifyRecorder(recorder, signed.txid, result.outcome);
  return result;
}

/** Only asks the node for a transaction. One that it doesn't have may still be on its way. */
export async function lookUp(
  { find }: Pick<SendingSteps, "find">,
  txid: string,
  {
    recorder,
    reason = new Error("The payment may still be on its way"),
  }: SendingOptions & { reason?: unknown } = {},
): Promise<SubmitResult> {
  let result: SubmitResult = { outcome: "unknown", failure: reason };
  try {
    const found = await find(txid);
    if (found?.txid === txid) result = submitted(found);
    else if (!found) result = { outcome: "unknown", failure: reason, isMissing: true };
  } catch (failure) {
    result = { outcome: "unknown", failure };
  }
  await notifyRecorder(recorder, txid, result.outcome);
  return result;
}

/** For bytes whose outcome is unknown, unless their recorder forbids it: its order has expired, say. */
export async function resend(
  steps: SendingSteps,
  signed: SignedPayment,
  { recorder, pause }: SendingOptions = {},
): Promise<SubmitResult> {
  try {
    const isAllowed = (await recorder?.mayResend?.(signed)) ?? true;
    if (!isAllowed) return await lookUp(steps, signed.txid, { recorder });
  } catch (reason) {
    return lookUp(steps, signed.txid, { recorder, reason });
  }
  return sendSigned(steps, signed, { recorder, pause });
}
