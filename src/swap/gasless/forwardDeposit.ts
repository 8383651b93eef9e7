// Pays an order's deposit through the swap relay's forwarder, once. What the relay is about to get is on the device
// before it leaves, and so is the mark that forbids a second deposit. The mark goes only when the relay has said that it
// brings nothing to the chain. However a run ends, it gives an end and never throws.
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

/** An order's deposit, with all that the wallet has for it. */
export type ForwardDeposit = Omit<DepositToSign, "isRecovering" | "saved" | "key" | "origin"> & {
  accountName: string;
  /** Requests with a new nonce, which the relay has sent in place of the first: the last one is signed. */
  replacements: readonly SwapGaslessDetail[];
};

/** What a run calls on, in this order. */
export const FORWARD_STEPS = {
  fetchSigning: () => import("./signDeposit"),
  mark: markDeposit,
  submit: submitSwapGasless,
};

type ForwardCallbacks = Pick<SigningCallbacks, "onPhase"> & {
  /** Whether the run still belongs to the order, the account and the key in front. */
  isCurrent: () => boolean;
  /** Whether the user was away since the chain was looked at. */
  hasLeft: () => boolean;
  /** The relay has the deposit, or may have it, and doesn't say how it stands. */
  onSubmissionMayBeUnknown: (swapId: string) => void;
  /** The relay has a deposit on Tron, which uses this nonce up. */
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
  /** Since the run began; once it is submitted, since then. */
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
      // Nothing may stop it from here on: the mark says that it has left.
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
