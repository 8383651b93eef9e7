// Checks and signs a deposit, and saves the signed request. If anything fails here, nothing has been submitted. Load
// this module on first use, since it depends on large libraries.
import { readGaslessSubmission } from "@/otherassets/relays/saved/submissionStore";
import type { SwapGaslessDetail } from "../relay/gaslessDetail";
import { makeRequestSigner, type SwapRequestSigner } from "../relay/requestSigning";
import { getSwapOrder } from "../relay/swapRelayClient";
import type { DepositToSign, SignedDeposit, SigningCallbacks } from "./depositToSign";
import { signEvmGaslessDeposit } from "./evmDeposit";
import { assertSwapGaslessNonceRefresh } from "./payload";

const notAllowedError = () => new Error("GASLESS_APPROVAL_RECOVERY_NOT_ALLOWED");

/** The submitted request, and the relay's current version of it. Only its approval may be signed again. */
async function readSavedSubmission(
  { networkMode, order, key }: DepositToSign,
  assertCurrent: () => void,
) {
  const answer = await getSwapOrder(networkMode, order.swap_id);
  assertCurrent();
  const { gasless } = answer.order;
  if (gasless?.status !== "approval_signature_required") throw notAllowedError();
  const saved = await readGaslessSubmission(key);
  if (!saved) throw new Error("GASLESS_SAVED_REQUEST_UNAVAILABLE");
  assertSwapGaslessNonceRefresh(saved.gasless, gasless);
  const nonceOf = ({ forward_request: request }: SwapGaslessDetail) => String(request?.nonce);
  if (nonceOf(saved.gasless) !== nonceOf(gasless)) throw notAllowedError();
  return { saved, gasless };
}

export async function signDeposit(
  deposit: DepositToSign,
  callbacks: SigningCallbacks,
): Promise<SignedDeposit & { signer: SwapRequestSigner }> {
  const submission = deposit.isRecovering
    ? await readSavedSubmission(deposit, callbacks.assertCurrent)
    : {};
  callbacks.assertCurrent();
  const isTron = deposit.network === "tron";
  const sign = isTron
    ? (await import("./tronDeposit")).signTronGaslessDeposit
    : signEvmGaslessDeposit;
  const signed = await sign({ ...deposit, ...submission }, callbacks);
  return { ...signed, signer: makeRequestSigner(isTron, deposit.privateKey) };
}
