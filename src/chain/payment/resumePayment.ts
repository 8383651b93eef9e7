import { accountNetworkMode, isAddressOf, isDAZAccount } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import type { PaymentRecorder, SignedPayment } from "./recorder";
import { sendingSteps } from "./kelvPayment";
import { withPaymentPriority } from "./outputs/useNvtTransferFlightStore";
import { lookUp, resend, type SubmitResult } from "./sendSigned";

type ResumeParams = {
  /** The account that signed the payment. It doesn't have to be the current one. */
  accountAddress: string;
  networkMode: string;
  /** The token being paid, if it isn't KELV. */
  token?: string;
  /** Without `signedTransactionData`, the node is only asked whether it has the transaction. */
  signed: Pick<SignedPayment, "txid"> & Partial<SignedPayment>;
  recorder: PaymentRecorder;
};

/**
 * Continues a payment that its recorder saved, even after a restart and without a screen. Never makes a new payment.
 * The recorder is told the outcome, as in any other run, unless the payer's account is gone.
 */
export async function resumePayment({
  accountAddress,
  networkMode,
  token,
  signed: { txid, signedTransactionData, fee },
  recorder,
}: ResumeParams): Promise<SubmitResult> {
  await useUserStore.persist.whenLoaded();
  const accounts = useUserStore
    .getState()
    .accounts.filter(isDAZAccount)
    .filter((account) => accountNetworkMode(account) === networkMode);
  const signer =
    accounts.find(({ shortAddress }) => shortAddress === accountAddress) ??
    accounts.find((account) => isAddressOf(account, accountAddress));
  if (!signer)
    return {
      outcome: "unknown",
      failure: new Error("The account that signed this payment isn't on this device"),
    };
  return withPaymentPriority({ owner: signer.shortAddress, token }, () =>
    signedTransactionData
      ? resend(sendingSteps(signer), { txid, signedTransactionData, fee }, { recorder })
      : lookUp(sendingSteps(signer), txid, { recorder }),
  );
}
