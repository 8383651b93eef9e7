import { useEffect, useRef, useState } from "react";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import type { NetworkMode } from "@/base/config/networkModes";
import { sha256Hex } from "@/base/encoding/sha256Hex";
import { useGaslessSwapPollOnly } from "@/user/otherAssets/useOtherAssetsStore";
import { unmarkDeposit } from "./depositMark";
import {
  FRESH_SESSION,
  isUntouched,
  type Session,
  sessionAfter,
  standingOf,
} from "./depositSession";
import { isRefreshable, type ForwardEnd } from "./forwardEnd";
import { type ForwardDeposit, payThroughForwarder } from "./forwardDeposit";
import { swapGaslessExecutionIdentity } from "./recovery";
import { useChainLook } from "./useChainLook";

type Whole = Omit<ForwardDeposit, "replacements">;
/** While the screen loads, any part of the deposit may be missing. */
type Known = { [Part in keyof Whole]: Whole[Part] | undefined };

const isWhole = (deposit: Known): deposit is Whole =>
  Object.values(deposit).every((part) => part !== undefined && part !== "");

type Props = Known & {
  networkMode: NetworkMode;
  /** A request may have reached the relay without an answer. */
  onSubmissionMayBeUnknown: (swapId: string) => void;
  onSuccessfulTronSubmission: (nonce: string) => void;
};

/** How a run has ended that somebody still waits for. */
export type ExecutionEnd = Exclude<ForwardEnd, { kind: "dropped" | "interrupted" }>;

/** The deposit of one order through the relay's forwarder: whether it may be signed, and the run that does it. */
export function useSwapGaslessExecution(props: Props) {
  const { accountName = "", networkMode, order, gasless, network, chainId } = props;
  const swapId = order?.swap_id ?? "";
  const pollOnly = useGaslessSwapPollOnly(accountName, networkMode, swapId);

  const identity = swapGaslessExecutionIdentity({
    accountName,
    swapId,
    network,
    networkMode,
    walletAddress: props.walletAddress,
    networkAccountAddress: props.networkAccount?.address,
    // A key opens one address, and must not stand in any state itself.
    privateKeyAddress: props.privateKey && sha256Hex(props.privateKey),
  });
  const latestIdentity = useRef(identity);
  useEffect(() => {
    latestIdentity.current = identity;
  });
  const [held, setHeld] = useState({ identity, session: FRESH_SESSION });
  if (held.identity !== identity) setHeld({ identity, session: FRESH_SESSION });
  const session = held.identity === identity ? held.session : FRESH_SESSION;
  const change = (next: (last: Session) => Session) =>
    setHeld((last) =>
      last.identity === identity ? { identity, session: next(last.session) } : last,
    );

  const chain = useChainLook({
    networkMode,
    network,
    chainId,
    gasless,
    isRecovering: gasless?.status === "approval_signature_required",
    subject: JSON.stringify([identity, gasless?.tx_hash, order?.source_tx_hash, pollOnly]),
    onPassed: (isBack) => {
      const { code, isOfChain } = session.failure ?? {};
      if (isOfChain) change((last) => ({ ...last, failure: undefined }));
      if (isBack && isUntouched({ order, gasless, pollOnly }) && isRefreshable(code)) {
        change((last) => ({ ...last, failure: undefined, isLocked: false }));
      }
    },
  });
  const { mayRun, isOver, hasWord, errorCode, recoveryAction } = standingOf({
    session,
    chain,
    order,
    gasless,
    pollOnly,
  });

  // It is followed no longer.
  useEffect(() => {
    if (accountName && swapId && isOver) unmarkDeposit({ accountName, networkMode, swapId });
  }, [accountName, networkMode, swapId, isOver]);

  if (hasWord) {
    const isLocked = session.isLocked && gasless?.status === "submitting";
    change((last) => ({ ...last, failure: undefined, mayBeUnknown: false, isLocked }));
  }

  const isRunning = useRef(false);

  /** Nothing when it was not begun, or nobody waits for it any more. */
  const execute = async (): Promise<ExecutionEnd | undefined> => {
    if (isRunning.current || !mayRun) return undefined;
    const { onSubmissionMayBeUnknown, onSuccessfulTronSubmission, ...known } = props;
    const ofTron = network === "tron" ? props.tokenDecimals : undefined;
    const deposit = { ...known, tokenDecimals: ofTron ?? props.asset?.decimals };
    if (!isWhole(deposit)) {
      const { status, serverConfig } = useServerConfigStore.getState();
      const hasConfig = status === "ready" && serverConfig !== null;
      // Else it may still come.
      if (hasConfig || (props.tokenAddress && chainId)) {
        change((last) => ({ ...last, failure: { code: "GASLESS_DETAIL_UNAVAILABLE" } }));
      }
      return undefined;
    }
    isRunning.current = true;
    change((last) => ({ ...last, failure: undefined, isRunning: true }));
    const { replacements } = session;
    const end = await payThroughForwarder(
      { ...deposit, replacements },
      {
        isCurrent: () => latestIdentity.current === identity,
        hasLeft: chain.hasLeft,
        onPhase: (phase) => change((last) => ({ ...last, phase })),
        onSubmissionMayBeUnknown,
        onSuccessfulTronSubmission,
      },
    );
    isRunning.current = false;
    change((last) => sessionAfter(end, last));
    if (end.kind === "dropped") return undefined;
    if (end.kind === "interrupted" || (end.kind === "failed" && end.failure.isOfChain)) {
      chain.lookAgain();
    }
    return end.kind === "interrupted" ? undefined : end;
  };

  return {
    execute,
    phase: session.phase,
    isPending: session.isRunning,
    /** The relay has answered that it has the deposit. */
    isTaken: session.isLocked && session.failure === undefined,
    /** Why it has not taken what this screen has sent it. What failed before says nothing of another screen's deposit. */
    refusal: session.failure?.isRefusal ? session.failure.code : undefined,
    isBlockedByStatus: !mayRun,
    submissionMayBeUnknown: pollOnly || session.mayBeUnknown,
    errorCode,
    recoveryAction,
  };
}

export type SwapGaslessExecution = ReturnType<typeof useSwapGaslessExecution>;
