// Sends a signed transaction to the node, and finds out what became of it. Sending the same bytes again isn't a new
// payment, since the chain accepts a transaction only once. A transaction counts as "never sent" only if the node has
// refused it and then says twice that it doesn't have it. Until then, no other transaction may take its place.
import { createSingleFlight } from "@/base/async/singleFlight";
import { wait } from "@/base/async/wait";
import { NODE_ERROR } from "../node/methods";
import { JsonRpcFailure } from "../node/nodeClient";
import type { Outcome, PaymentRecorder, SignedPayment } from "./recorder";

type SendResponse = { txid?: string; timestamp?: number | string };

/** Both must use the account that signed the transaction, on the same network. */
export type SendingSteps = {
  send: (signed: SignedPayment) => Promise<SendResponse>;
  /**
   * Resolves to undefined if the node says that it doesn't have the transaction. Rejects if that can't be determined.
   */
  find: (txid: string) => Promise<SendResponse | undefined>;
};

export type SubmitResult =
  | { outcome: "submitted"; timestamp: number | string }
  | {
      outcome: "unknown" | "never sent";
      failure: unknown;
      /** The node says that it doesn't have the transaction. */
      isMissing?: true;
    };

export type Pause = (ms: number) => Promise<void>;

/** A transaction that was just accepted may not show up right away. */
const FIND_RETRY_DELAY_MS = 5000;

/** Resolves to undefined only if the node says twice that it doesn't have the transaction. */
export const findSent = async <Found>(
  find: (txid: string) => Promise<Found | undefined>,
  txid: string,
  pause: Pause = wait,
): Promise<Found | undefined> =>
  (await find(txid)) ?? (await pause(FIND_RETRY_DELAY_MS).then(() => find(txid)));

const NODE_ERROR_CODES: readonly number[] = Object.values(NODE_ERROR);

/**
 * An error with status 500 or above may come from a gateway that has passed the request on, unless it has one of the
 * node's own error codes.
 */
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
  } catch (error) {
    if (!isNodeRejection(error)) return { outcome: "unknown", failure: error };
    rejection = error;
  }
  try {
    const found = await findSent(find, txid, pause);
    if (!found) return { outcome: "never sent", failure: rejection };
    if (found.txid === txid) return submitted(found);
  } catch {
    // The node didn't say whether it has the transaction.
  }
  return { outcome: "unknown", failure: rejection };
}

/** Tells the recorder the outcome. The run must wait for this, but an error here doesn't change the outcome. */
export async function notifyRecorder<Txid>(
  recorder: { settle: (txid: Txid, outcome: Outcome) => unknown } | undefined,
  txid: Txid,
  outcome: Outcome,
): Promise<void> {
  try {
    await recorder?.settle(txid, outcome);
  } catch (error) {
    console.warn("[payment] the outcome couldn't be saved:", String(error));
  }
}

// If two runs sent the same transaction at the same time, one could be refused and make a new payment, although the
// other one gets through.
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

/**
 * Asks the node for a transaction without sending it. If the node doesn't have it, the outcome stays unknown, since it
 * may still arrive.
 */
export async function lookUp(
  { find }: Pick<SendingSteps, "find">,
  txid: string,
  {
    recorder,
    reason = new Error(
      "This payment may still go through. Check your transaction history before you pay again.",
    ),
  }: SendingOptions & { reason?: unknown } = {},
): Promise<SubmitResult> {
  let result: SubmitResult = { outcome: "unknown", failure: reason };
  try {
    const found = await find(txid);
    if (found?.txid === txid) result = submitted(found);
    else if (!found) result = { outcome: "unknown", failure: reason, isMissing: true };
  } catch (error) {
    result = { outcome: "unknown", failure: error };
  }
  await notifyRecorder(recorder, txid, result.outcome);
  return result;
}

/**
 * Sends a transaction with an unknown outcome again. If its recorder forbids that, for example because the order has
 * expired, the node is only asked whether it has the transaction.
 */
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
