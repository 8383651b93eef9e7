// A transaction that an account sends to itself, to merge or split its outputs. If a response is lost, the same signed
// bytes are sent again, so the user never pays for a second transaction.
import { retry } from "@/base/async/retry";
import type { UnsignedTransaction } from "../../node/dazTransaction";
import type { SignedPayment } from "../recorder";
import { createPayment, type PaymentSteps, type PaymentCallbacks } from "../makeSignSend";
import { withOutputsReserved, type OutputScope } from "./useNvtTransferFlightStore";

const RESEND_DELAYS_MS = [500, 5000];

type Options<Made> = {
  callbacks?: PaymentCallbacks;
  payment?: ReturnType<typeof createPayment<Made>>;
};

/**
 * Returns the txid. After a failure, `payment.isOutcomeUnknown()` is true if the transaction may have been sent anyway.
 */
export async function sendToSelf<Made extends UnsignedTransaction>(
  scope: OutputScope,
  steps: PaymentSteps<Made>,
  { callbacks, payment = createPayment() }: Options<Made> = {},
): Promise<string> {
  let reportedTxid: string | undefined;
  // Any response counts as success, even without the right txid, since no order depends on it.
  const send = async (signed: SignedPayment) => {
    const answer = await steps.send(signed);
    reportedTxid = answer.txid;
    return { ...answer, txid: signed.txid };
  };
  const run = () => payment.run("to self", { ...steps, send }, callbacks);
  const { sendResult } = await withOutputsReserved(scope, () =>
    retry(run, { delays: RESEND_DELAYS_MS, when: payment.isOutcomeUnknown }),
  );
  return reportedTxid || sendResult.txHash;
}
