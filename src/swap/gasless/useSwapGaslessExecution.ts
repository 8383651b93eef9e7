import { useEffect, useRef, useState } from "react";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { sha256Hex } from "@/base/encoding/sha256Hex";
import type {
  OtherAssetsAssetBalance,
  OtherAssetsNetworkWallet,
} from "@/user/otherAssets/otherAssetsAccount";
import { useGaslessSwapPollOnly } from "@/user/otherAssets/useOtherAssetsStore";
import type { SwapGaslessDetail } from "../relay/gaslessDetail";
import type { SwapOrder } from "../relay/order";
import { unmarkDeposit } from "./depositMark";
import {
  FRESH_SESSION,
  isUntouched,
  type Session,
  sessionAfter,
  standingOf,
} from "./depositSession";
import { isRefreshable, type DepositEnd } from "./depositEnd";
import { type ForwardDeposit, payThroughForwarder } from "./forwardDeposit";
import { swapGaslessExecutionIdentity } from "./recovery";
import { useChainLook } from "./useChainLook";

/** Each may be missing while the screen loads. */
type Props = {
  accountName: string | undefined;
  networkMode: NetworkMode;
  order: SwapOrder | undefined;
  gasless: SwapGaslessDetail | undefined;
  network: OtherAssetsNetwork | undefined;
  walletAddress: string | undefined;
  privateKey: string | undefined;
  tokenAddress: string | undefined;
  /** On Tron; elsewhere the asset's count. */
  tokenDecimals: number | undefined;
  chainId: number | undefined;
  networkAccount: OtherAssetsNetworkWallet | undefined;
  asset: OtherAssetsAssetBalance | undefined;
  /** A request may have reached the relay without an answer. */
  onSubmissionMayBeUnknown: (swapId: string) => void;
  onSuccessfulTronSubmission: (nonce: string) => void;
};

/** How a run has ended that somebody still waits for. */
export type ExecutionEnd = Exclude<DepositEnd, { kind: "dropped" | "interrupted" }>;

/** Nothing as long as something is missing. */
function depositOf(
  { accountName, network, order, gasless, tokenDecimals, ...props }: Props,
  replacements: Session["replacements"],
): ForwardDeposit | undefined {
  const { networkMode, walletAddress, privateKey, networkAccount, tokenAddress, chainId, asset } =
    props;
  const decimals = (network === "tron" ? tokenDecimals : undefined) ?? asset?.decimals;
  const isOrderKnown = accountName && network && order && gasless;
  const isWalletKnown = walletAddress && privateKey && networkAccount;
  const isTokenKnown = tokenAddress && chainId && asset && decimals !== undefined;
  if (!isOrderKnown || !isWalletKnown || !isTokenKnown) return undefined;
  return {
    accountName,
    networkMode,
    network,
    order,
    gasless,
    replacements,
    walletAddress,
    privateKey,
    networkAccount,
    tokenAddress,
    tokenDecimals: decimals,
    chainId,
    asset,
  };
}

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
    onPassed: () => {
      if (session.failure?.isOfChain) change((last) => ({ ...last, failure: undefined }));
    },
    onPassedAgain: () => {
      if (isUntouched({ order, gasless, pollOnly }) && isRefreshable(session.failure?.code)) {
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
    const deposit = depositOf(props, session.replacements);
    if (!deposit) {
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
    const end = await payThroughForwarder(deposit, {
      isCurrent: () => latestIdentity.current === identity,
      hasLeft: chain.hasLeft,
      onPhase: (phase) => change((last) => ({ ...last, phase })),
      onSubmissionMayBeUnknown: () => props.onSubmissionMayBeUnknown(swapId),
      onSuccessfulTronSubmission: props.onSuccessfulTronSubmission,
    });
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
    isBlockedByStatus: !mayRun,
    submissionMayBeUnknown: pollOnly || session.mayBeUnknown,
    errorCode,
    recoveryAction,
  };
}

export type SwapGaslessExecution = ReturnType<typeof useSwapGaslessExecution>;
