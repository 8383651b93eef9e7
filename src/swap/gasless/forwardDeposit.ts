// Pays an order's deposit through the swap relay's forwarder, and never twice. Before anything is submitted, the device
// saves the signed request and a flag that prevents a second deposit. The flag is only removed once it's certain that
// nothing will reach the chain, or once the order has ended. A run never throws: it always returns a result.
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { assertOtherAssetsChainId } from "@/otherassets/endpoints/chainGuards";
import { withGaslessSubmissionLock } from "@/otherassets/relays/saved/submissionLock";
import { appState } from "@/platform/appState";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import type { SwapGaslessDetail } from "../relay/gaslessDetail";
import { submitSwapGasless, type SwapGaslessResponse } from "../relay/swapRelayClient";
import { markDeposit, unmarkDeposit } from "./depositMark";
import type { DepositToSign, SigningCallbacks } from "./depositToSign";
import { classifyResponse, classifyError, type ForwardResult } from "./forwardResult";
import { swapSubmissionKey, swapSubmissionOrigin } from "./savedSubmission";

export type ForwardDeposit = Omit<DepositToSign, "isRecovering" | "saved" | "key" | "origin"> & {
  accountName: string;
  /**
   * Requests with new nonces, each sent by the relay to replace the previous request. Only the last one may be signed.
   */
  replacements: readonly SwapGaslessDetail[];
};

/** The steps of a run, in order. Tests can replace them. */
export const FORWARD_STEPS = {
  fetchSigning: () => import("./signDeposit"),
  mark: markDeposit,
  submit: submitSwapGasless,
};

type ForwardCallbacks = Pick<SigningCallbacks, "onPhase"> & {
  /** Whether the order, the account, and the key are still the ones that the run started with. */
  isCurrent: () => boolean;
  /** Whether the user has left the app since the last chain check that passed. */
  hasLeft: () => boolean;
  /** Called if the relay has or may have the deposit, but its outcome isn't known yet. */
  onSubmissionMayBeUnknown: (swapId: string) => void;
  /** Called once the relay has accepted a deposit on Tron, which will use up this nonce. */
  onSuccessfulTronSubmission: (nonce: string) => void;
};

export async function payThroughForwarder(
  deposit: ForwardDeposit,
  callbacks: ForwardCallbacks,
  steps = FORWARD_STEPS,
): Promise<ForwardResult> {
  const { accountName, networkMode, network, chainId, order, replacements } = deposit;
  const { swap_id: swapId } = order;
  const place = { accountName, networkMode, swapId };
  const isRecovering = deposit.gasless.status === "approval_signature_required";
  const gasless = replacements.at(-1) ?? deposit.gasless;

  const isInFront = () => appState.current() === "active";
  let isSubmitted = false;
  /** Whether the app has been in the background since the run began, or since the submission if there was one. */
  let wasAway = !isInFront();
  const stopListening = appState.onChange((state) => {
    if (state !== "active") wasAway = true;
  });
  const assertCurrent = () => {
    if (!callbacks.isCurrent()) throw new Error("GASLESS_REQUEST_INVALID");
    if (!isInFront()) throw new Error("GASLESS_INTERRUPTED");
    assertOtherAssetsChainId(networkMode, network, chainId);
  };

  const submit = async (): Promise<SwapGaslessResponse> => {
    const { signDeposit } = await steps.fetchSigning();
    assertCurrent();
    const origin = swapSubmissionOrigin(networkMode);
    const wallet = deposit.walletAddress;
    const key = swapSubmissionKey({ networkMode, network, wallet, swapId }, origin);
    return withGaslessSubmissionLock(key, async () => {
      const { signature, signer, attachments } = await signDeposit(
        { ...deposit, gasless, isRecovering, key, origin },
        { assertCurrent, onPhase: callbacks.onPhase },
      );
      assertOtherAssetsChainId(networkMode, network, chainId);
      await steps.mark(place);
      // Nothing may stop the run from here on, since the saved flag already says that the relay may have the deposit.
      isSubmitted = true;
      wasAway = false;
      return steps.submit(networkMode, swapId, signature, signer, attachments);
    });
  };

  const result = await submit().then(
    (answer) => classifyResponse(answer, { network, wasAway: wasAway || !isInFront() }),
    (error: unknown) =>
      classifyError({
        error,
        isSubmitted,
        wasAway: wasAway || !isInFront() || (!isSubmitted && callbacks.hasLeft()),
        hasConfig: useServerConfigStore.getState().serverConfig !== null,
        isRecovering,
        order,
        gasless: deposit.gasless,
        inUse: gasless,
        replacements: replacements.length,
      }),
  );
  stopListening();
  if (!callbacks.isCurrent()) return { kind: "dropped" };

  const mayBeUnknown =
    result.kind === "uncertain" || (result.kind === "taken" && result.mayBeUnknown);
  if (mayBeUnknown) callbacks.onSubmissionMayBeUnknown(swapId);
  const nonce = gasless.forward_request?.nonce;
  if (result.kind === "taken" && network === "tron" && nonce !== undefined) {
    callbacks.onSuccessfulTronSubmission(String(nonce));
  }
  if (result.kind === "failed" && result.isFollowed === false) unmarkDeposit(place);
  if (result.kind === "failed" && result.isFollowed) {
    useOtherAssetsStore.getState().addActiveSwapId(accountName, networkMode, swapId);
  }
  return result;
}
