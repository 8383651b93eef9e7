import { accountNetworkMode, isAddressOf, isDAZAccount } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import type { PaymentRecorder, SignedPayment } from "./recorder";
import { sendingSteps } from "./kelvPayment";
import { withPaymentPriority } from "./outputs/useNvtTransferFlightStore";
import { lookUp, resend, type SubmitResult } from "./sendSigned";

type ResumeParams = {
  /** Who has signed it, whichever account is the current one now. */
  accountAddress: string;
  networkMode: string;
  /** The token that it pays, if it is not KELV. */
  token?: string;
  /** Without its bytes the node is only asked for it. */
  signed: Pick<SignedPayment, "txid"> & Partial<SignedPayment>;
  recorder: PaymentRecorder;
};

/**
 * Goes on with a payment that its recorder has saved, also after a restart and without a screen. It never pays anew.
 * The recorder hears what became of it, as in any other run.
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
  if (!signer) return { outcome: "unknown", failure: new Error("The payer's account is gone") };
  return withPaymentPriority({ owner: signer.shortAddress, token }, () =>
    signedTransactionData
      ? resend(sendingSteps(signer), { txid, signedTransactionData, fee }, { recorder })
      : lookUp(sendingSteps(signer), txid, { recorder }),
  );
}
