// A transaction of the account to itself, as merging and splitting make them. An answer that is lost costs no second
// one: the same signed bytes are sent until the node says what became of them.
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

/** Gives the txid. A failure leaves `payment.isOutcomeUnknown()` true when the transaction may be on its way all the same. */
export async function sendToSelf<Made extends UnsignedTransaction>(
  scope: OutputScope,
  steps: PaymentSteps<Made>,
  { callbacks, payment = createPayment() }: Options<Made> = {},
): Promise<string> {
  let reportedTxid: string | undefined;
  // Any answer says that it is on its way: nobody else waits for this txid.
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
