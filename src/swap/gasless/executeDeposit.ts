// Hands a deposit to the swap relay, once: what the relay is about to get is on the device before it leaves, together
// with the mark that forbids a second one.
import { assertOtherAssetsChainId } from "@/otherassets/endpoints/chainGuards";
import { acquireGaslessSubmissionLock } from "@/otherassets/relays/saved/submissionLock";
import { readGaslessSubmission } from "@/otherassets/relays/saved/submissionStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { IN_FLIGHT_STATUSES, type SwapGaslessDetail } from "../relay/gaslessDetail";
import { makeRequestSigner } from "../relay/requestSigning";
import { getSwapOrder, submitSwapGasless, type SwapGaslessAnswer } from "../relay/swapRelayClient";
import type { DepositServices, DepositToSign } from "./depositSteps";
import { NOT_SAVED_CODE } from "./errorCodes";
import { prepareEvmDeposit } from "./evmDeposit";
import { assertSwapGaslessNonceRefresh } from "./payload";
import { isExpectedSubmitStatus } from "./recovery";
import { swapSubmissionKey, swapSubmissionOrigin } from "./savedSubmission";
import { trackDeposit } from "./trackDeposit";

/**
 * Takes one deposit through its whole run under a lock: prepares the signed request, marks the
 * order as poll-only, submits it and sorts the relay's answer. In a recovery, readSaved first
 * holds the relay's current request against the saved one, so that the first signature can be used
 * again. The mark has to be written before the request leaves, since after a restart the device
 * may have no other sign of it. Up to onSubmit, a failure means that this run has sent nothing.
 */
export type DepositRun = Omit<DepositToSign, "key" | "origin" | "saved"> & {
  accountName: string;
  /** An earlier request needs its approval signed once more. */
  isRecovering: boolean;
};

type Services = DepositServices & {
  /** The request leaves now. */
  onSubmit: () => void;
};

/** - unclear: the relay has answered, but not that it has the deposit */
export type DepositAnswer = { kind: "taken" | "unclear"; answer: SwapGaslessAnswer };

const notAllowed = () => new Error("GASLESS_APPROVAL_RECOVERY_NOT_ALLOWED");

async function readSaved(run: DepositRun, key: DepositToSign["key"], demandCurrent: () => void) {
  const { order } = await getSwapOrder(run.networkMode, run.order.swap_id);
  demandCurrent();
  const fresh = order.gasless;
  if (fresh?.status !== "approval_signature_required") throw notAllowed();
  const saved = await readGaslessSubmission(key);
  if (!saved) throw new Error("GASLESS_SAVED_REQUEST_UNAVAILABLE");
  assertSwapGaslessNonceRefresh(saved.gasless, fresh);
  const nonceOf = ({ forward_request: request }: SwapGaslessDetail) => String(request?.nonce);
  // The reused signature covers the nonce, so a renewal needs the same one. As text, 0 and "0"
  // count as equal.
  if (nonceOf(saved.gasless) !== nonceOf(fresh)) throw notAllowed();
  return { saved, fresh };
}

async function saveMark({ accountName, networkMode, order }: DepositRun): Promise<void> {
  const { swap_id: swapId } = order;
  const store = useOtherAssetsStore.getState();
  // Read before trackDeposit sets the mark, so that the catch below can tell whether it was there
  // already.
  const marked = store.gaslessPollOnlySwapIdsByAccount[accountName]?.[networkMode];
  trackDeposit(accountName, networkMode, swapId, true);
  try {
    await useOtherAssetsStore.persist.flush();
  } catch {
    // Only a mark made by this run is taken back. An older one stays, since the relay may already
    // have that deposit, and without the mark it could be paid twice.
    if (!marked?.includes(swapId)) {
      store.setGaslessSwapPollOnly(accountName, networkMode, swapId, false);
    }
    throw new Error(NOT_SAVED_CODE);
  }
}

export async function executeDeposit(run: DepositRun, services: Services): Promise<DepositAnswer> {
  const { networkMode, network, order, walletAddress, privateKey, isRecovering, chainId } = run;
  const { demandCurrent } = services;
  const { swap_id: swapId } = order;
  demandCurrent();
  const origin = swapSubmissionOrigin(networkMode);
  const key = swapSubmissionKey({ networkMode, network, wallet: walletAddress, swapId }, origin);
  // Taken before anything is read or signed, so that two runs of one order don't overlap. It's
  // outside the `try`, so a lock that couldn't be acquired isn't released.
  const release = acquireGaslessSubmissionLock(key);
  try {
    const earlier = isRecovering ? await readSaved(run, key, demandCurrent) : undefined;
    demandCurrent();
    const isTron = network === "tron";
    const prepare = isTron ? (await import("./tronDeposit")).prepareTronDeposit : prepareEvmDeposit;
    const { signature, attachments } = await prepare(
      { ...run, gasless: earlier?.fresh ?? run.gasless, saved: earlier?.saved, key, origin },
      services,
    );
    const signer = makeRequestSigner(isTron, privateKey);
    assertOtherAssetsChainId(networkMode, network, chainId);
    await saveMark(run);
    // Nothing may stop it from here on: the mark says that it has left.
    services.onSubmit();
    const answer = await submitSwapGasless(networkMode, swapId, signature, signer, attachments);
    const status = answer.gasless_status;
    // Any other status is unclear rather than a failure: the relay did answer, and may have the
    // deposit.
    const isTaken = isTron ? IN_FLIGHT_STATUSES.includes(status) : isExpectedSubmitStatus(status);
    return { kind: isTaken ? "taken" : "unclear", answer };
  } finally {
    release();
  }
}
