// A transaction of the account to itself, as merging and splitting make them. An answer that is lost costs no second
// one: the same signed bytes are sent until the node says what became of them.
import { retry } from "@/base/async/retry";
import type { UnsignedTransaction } from "../../node/dazTransaction";
import type { SignedPayment } from "../recorder";
import { createPayment, type PaymentSteps, type PaymentWatch } from "../makeSignSend";
import { withOutputsReserved, type OutputScope } from "./useNvtTransferFlightStore";

const SEND_AGAIN_AFTER_MS = [500, 5000];

type Options<Made> = {
  watch?: PaymentWatch;
  payment?: ReturnType<typeof createPayment<Made>>;
};

/** Gives the txid. A failure leaves `payment.isOpen()` true when the transaction may be on its way all the same. */
export async function sendToSelf<Made extends UnsignedTransaction>(
  purse: OutputScope,
  steps: PaymentSteps<Made>,
  { watch, payment = createPayment() }: Options<Made> = {},
): Promise<string> {
  let toldTxid: string | undefined;
  // Any answer says that it is on its way: nobody else waits for this txid.
  const send = async (signed: SignedPayment) => {
    const answer = await steps.send(signed);
    toldTxid = answer.txid;
    return { ...answer, txid: signed.txid };
  };
  const run = () => payment.run("to self", { ...steps, send }, watch);
  const { sendResult } = await withOutputsReserved(purse, () =>
    retry(run, { delays: SEND_AGAIN_AFTER_MS, when: payment.isOpen }),
  );
  return toldTxid || sendResult.txHash;
}
