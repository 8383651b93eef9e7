import { useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { useAppState } from "@/base/query/useAppState";
import { assertOtherAssetsChainId } from "@/otherassets/endpoints/chainGuards";
import { appState } from "@/platform/appState";
import type { SwapGaslessDetail } from "../relay/gaslessDetail";
import { extractSwapGaslessErrorCode, isVagueCode, NO_RESPONSE_CODE } from "./errorCodes";
import { assertSwapGaslessDeadline } from "./payload";

const SIGNABLE_STATUSES = ["awaiting_signature", "failed", "approval_signature_required"];
const MIN_TRON_SECONDS_LEFT = 180n;
const MIN_TRON_SECONDS_LEFT_WITH_APPROVAL = 300n;

/** The delay before a chain that didn't respond is checked again. */
const CHECK_RETRY_DELAY_MS = 10_000;

const isInFront = () => appState.current() === "active";

/** Throws unless there's enough time left for a deposit, by the chain's own clock. */
async function assertTimeLeft(
  networkMode: NetworkMode,
  network: OtherAssetsNetwork,
  deadline: bigint,
  hasApproval: boolean,
): Promise<void> {
  if (network === "tron") {
    const { readTronSwapChainTimestamp } =
      await import("@/otherassets/relays/swap/tronSwapPayload");
    const left = deadline - (await readTronSwapChainTimestamp(networkMode));
    const least = hasApproval ? MIN_TRON_SECONDS_LEFT_WITH_APPROVAL : MIN_TRON_SECONDS_LEFT;
    if (left < least) throw new Error("GASLESS_DEADLINE_TOO_CLOSE");
    return;
  }
  const { readTransferChainTimestamp } =
    await import("@/otherassets/relays/transfer/forwardRequest");
  const now = BigInt(await readTransferChainTimestamp({ networkMode, network }));
  assertSwapGaslessDeadline(deadline, now, hasApproval);
}

type ChainCheckParams = {
  networkMode: NetworkMode;
  network: OtherAssetsNetwork | undefined;
  chainId: number | undefined;
  gasless: SwapGaslessDetail | undefined;
  isRecovering: boolean;
  /** Identifies the deposit and its state. Whenever this changes, the chain is checked again. */
  subject: string;
  /**
   * Called when the check has passed. `wasAway` says whether the user has left the app since the last check that
   * passed.
   */
  onPassed: (wasAway: boolean) => void;
};

/**
 * Checks that the chain is the right one and that there's enough time left. This has to pass before anything is signed,
 * and it only holds until the user leaves the app.
 */
export function useChainCheck({
  networkMode,
  network,
  chainId,
  gasless,
  isRecovering,
  subject,
  onPassed,
}: ChainCheckParams) {
  const config = useServerConfigStore((state) => state.serverConfig);
  const status = gasless?.status;
  const [round, setRound] = useState(0);
  const checkKey = JSON.stringify([
    subject,
    chainId,
    gasless?.forward_request?.deadline,
    gasless?.approval_required,
    status,
    round,
  ]);
  const [lastCheck, setLastCheck] = useState<{ checkKey: string; code?: string }>();
  const code = lastCheck?.checkKey === checkKey ? lastCheck.code : undefined;
  const hasLeft = useRef(false);

  // An effect event, so that `onPassed` sees the values from the end of the check, not those from its start.
  const pass = useEffectEvent(onPassed);
  const checkChain = useEffectEvent(async (isCurrent: () => boolean) => {
    const deadline = gasless?.forward_request?.deadline;
    if (!network || !SIGNABLE_STATUSES.includes(status ?? "")) return;
    try {
      // Without a valid request, there's nothing to sign.
      if (deadline === undefined) throw new Error("GASLESS_DETAIL_UNAVAILABLE");
      assertOtherAssetsChainId(networkMode, network, chainId ?? 0);
      const hasApproval = gasless?.approval_required === true || isRecovering;
      await assertTimeLeft(networkMode, network, BigInt(deadline), hasApproval);
      if (!isCurrent()) return;
      assertOtherAssetsChainId(networkMode, network, chainId ?? 0);
      if (!isInFront()) return;
      setLastCheck({ checkKey });
      pass(hasLeft.current);
      hasLeft.current = false;
    } catch (error) {
      const failure = extractSwapGaslessErrorCode(error);
      const isEarly = failure === "UNSUPPORTED_CHAIN" && !config;
      if (!isCurrent() || !isInFront() || isEarly) return;
      if (isVagueCode(failure)) return setLastCheck({ checkKey, code: NO_RESPONSE_CODE });
      const isOver = isRecovering && failure !== "UNSUPPORTED_CHAIN";
      setLastCheck({ checkKey, code: isOver ? "GASLESS_APPROVAL_RECOVERY_NOT_ALLOWED" : failure });
    }
  });
  useEffect(() => {
    let isCurrent = true;
    queueMicrotask(() => void checkChain(() => isCurrent));
    return () => {
      isCurrent = false;
    };
  }, [checkKey, config]);
  const hasNoResponse = code === NO_RESPONSE_CODE;
  useEffect(() => {
    if (!hasNoResponse) return undefined;
    let isCurrent = true;
    const timer = setInterval(() => void checkChain(() => isCurrent), CHECK_RETRY_DELAY_MS);
    return () => {
      isCurrent = false;
      clearInterval(timer);
    };
  }, [hasNoResponse, checkKey]);
  useAppState(
    useCallback((state) => {
      if (state === "active") return setRound((last) => last + 1);
      hasLeft.current = true;
      setLastCheck(undefined);
      return undefined;
    }, []),
  );

  return {
    hasPassed: lastCheck?.checkKey === checkKey && !lastCheck.code,
    /** The error code if the check failed. */
    code,
    /** Whether the user has left the app since the last check that passed. */
    hasLeft: () => hasLeft.current,
    checkAgain: () => {
      setLastCheck(undefined);
      setRound((last) => last + 1);
    },
  };
}
