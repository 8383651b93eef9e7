// Checks and signs a deposit, and saves what the relay is to get. Whatever fails here, nothing has left the device.
// Load this module on first use: the libraries behind it are large.
import { readGaslessSubmission } from "@/otherassets/relays/saved/submissionStore";
import type { SwapGaslessDetail } from "../relay/gaslessDetail";
import { makeRequestSigner, type SwapRequestSigner } from "../relay/requestSigning";
import { getSwapOrder } from "../relay/swapRelayClient";
import type { DepositToSign, SignedDeposit, SigningWatch } from "./depositToSign";
import { prepareEvmDeposit } from "./evmDeposit";
import { assertSwapGaslessNonceRefresh } from "./payload";

const notAllowed = () => new Error("GASLESS_APPROVAL_RECOVERY_NOT_ALLOWED");

/** What was signed before, and how the relay tells it now: its approval alone is to be signed once more. */
async function readEarlier({ networkMode, order, key }: DepositToSign, demandCurrent: () => void) {
  const answer = await getSwapOrder(networkMode, order.swap_id);
  demandCurrent();
  const { gasless } = answer.order;
  if (gasless?.status !== "approval_signature_required") throw notAllowed();
  const saved = await readGaslessSubmission(key);
  if (!saved) throw new Error("GASLESS_SAVED_REQUEST_UNAVAILABLE");
  assertSwapGaslessNonceRefresh(saved.gasless, gasless);
  const nonceOf = ({ forward_request: request }: SwapGaslessDetail) => String(request?.nonce);
  if (nonceOf(saved.gasless) !== nonceOf(gasless)) throw notAllowed();
  return { saved, gasless };
}

export async function signDeposit(
  deposit: DepositToSign,
  watch: SigningWatch,
): Promise<SignedDeposit & { signer: SwapRequestSigner }> {
  const earlier = deposit.isRecovering ? await readEarlier(deposit, watch.demandCurrent) : {};
  watch.demandCurrent();
  const isTron = deposit.network === "tron";
  const prepare = isTron ? (await import("./tronDeposit")).prepareTronDeposit : prepareEvmDeposit;
  const signed = await prepare({ ...deposit, ...earlier }, watch);
  return { ...signed, signer: makeRequestSigner(isTron, deposit.privateKey) };
}
