// Decides what happened to a deposit from the swap relay's response, or from the lack of one. A deposit that may have
// arrived must never be signed again.
import { fieldsOf } from "@/base/validation/fieldsOf";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import {
  hasCompleteSigningData,
  IN_FLIGHT_STATUSES,
  swapGaslessDetailSchema,
  type SwapGaslessDetail,
} from "../relay/gaslessDetail";
import type { SwapOrder } from "../relay/order";
import type { SwapGaslessResponse } from "../relay/swapRelayClient";
import {
  extractSwapGaslessErrorCode,
  isDefiniteRejection,
  isVagueCode,
  NO_RESPONSE_CODE,
  NOT_SAVED_CODE,
  responseDataOf,
  type SwapGaslessErrorCode,
} from "./errorCodes";
import { assertSwapGaslessNonceRefresh } from "./payload";
import {
  isExpectedSubmitStatus,
  isExplicitSafeRebuildResponse,
  isSafeRelayerRejectedRetry,
  isSubmitTransportFailure,
} from "./recovery";

type Codes = readonly SwapGaslessErrorCode[];
type Code = string | undefined;

const isOneOf = (codes: Codes, code: Code) => codes.some((one) => one === code);

/** These errors are dropped if the order can still be signed and there's no trace of a deposit. */
const SWAP_GASLESS_REFRESHABLE_ERROR_CODES: Codes = [
  "GASLESS_REQUEST_INVALID",
  "GASLESS_DETAIL_UNAVAILABLE",
  "GASLESS_PERMIT_NOT_SUPPORTED",
  "GASLESS_PERMIT_NOT_ELIGIBLE",
  "GASLESS_PERMIT_NOT_ALLOWED",
];
const SWAP_GASLESS_UNCERTAIN_ERROR_CODES: Codes = [
  "GASLESS_SUBMITTING",
  "GASLESS_TRANSACTION_VERIFYING",
  "GASLESS_APPROVAL_VERIFICATION_REQUIRED",
  "GASLESS_APPROVAL_NOT_CONFIRMED",
  "RELAYER_TIMEOUT",
];
const SWAP_GASLESS_LOCKING_ERROR_CODES: Codes = [
  ...SWAP_GASLESS_UNCERTAIN_ERROR_CODES,
  "GASLESS_REQUEST_INVALID",
  "GASLESS_DETAIL_UNAVAILABLE",
  "USDT_GAS_NOT_ALLOWED",
  "SWAP_NOT_FOUND",
  "ORDER_NOT_PENDING",
];
const SWAP_GASLESS_NOT_SENT_ERROR_CODES: Codes = [
  "GASLESS_SIGNATURE_INVALID",
  "GASLESS_APPROVAL_REQUIRED",
  "GASLESS_APPROVAL_SIGNATURE_INVALID",
  "GASLESS_BALANCE_INSUFFICIENT",
  "RELAYER_UNAVAILABLE",
];
const MAX_REPLACEMENTS = 2;

export const isRefreshable = (code: Code): boolean =>
  isOneOf(SWAP_GASLESS_REFRESHABLE_ERROR_CODES, code);

/** Whether the relay may have accepted the deposit despite the error. */
function isOutcomeUnknown(error: unknown, code: string): boolean {
  if (isSubmitTransportFailure(error)) return true;
  const { status } = fieldsOf(fieldsOf(error).response);
  const isServerError = typeof status === "number" && (status === 408 || status >= 500);
  return isServerError && isVagueCode(code);
}

type Failed = {
  kind: "failed";
  failure: DepositFailure;
  // In the properties below, undefined means no change.
  /** A request with a new nonce that the relay sent to replace the one that was signed. */
  replacement?: SwapGaslessDetail;
  /** As in `Session`. */
  isLocked?: boolean;
  mayBeUnknown?: boolean;
  /** Whether the order stays among the account's active swaps, because its deposit is or may be in progress. */
  isFollowed?: boolean;
};

export type DepositFailure = {
  code: string;
  /** The failure is cleared once a chain check passes. */
  isWrongChain?: boolean;
  /** The relay clearly refused what this run submitted. */
  isRejection?: boolean;
};

export type ForwardResult =
  /** The order, the account, or the key has changed since the run began, so its result no longer matters. */
  | { kind: "dropped" }
  /**
   * Nothing was submitted, because the user left the app or the configuration wasn't loaded yet. They can try again.
   */
  | { kind: "interrupted" }
  /** Another screen is already paying this deposit. */
  | { kind: "busy" }
  /** The relay has accepted the deposit. With `mayBeUnknown`, its outcome isn't known yet. */
  | { kind: "taken"; answer: SwapGaslessResponse; mayBeUnknown: boolean }
  /** The relay may have the deposit. */
  | { kind: "uncertain" }
  | Failed;

const failed = (code: string, effects?: Omit<Failed, "kind" | "failure">): Failed => ({
  kind: "failed",
  failure: { code },
  ...effects,
});

type Situation = {
  error: unknown;
  isSubmitted: boolean;
  /**
   * Whether the app has been in the background since the last chain check, or since the submission if there was one.
   */
  wasAway: boolean;
  hasConfig: boolean;
  isRecovering: boolean;
  order: SwapOrder | undefined;
  /** The order's request. `inUse` is the one that was signed, which may be a replacement. */
  gasless: SwapGaslessDetail | undefined;
  inUse: SwapGaslessDetail | undefined;
  /** How many times the relay has already replaced the order's request. */
  replacements: number;
};

function replacementFrom(
  answer: unknown,
  { inUse, replacements }: Situation,
): SwapGaslessDetail | undefined {
  const next = swapGaslessDetailSchema(answer);
  const [oldNonce, newNonce] = [inUse, next].map((detail) => detail?.forward_request?.nonce);
  const isNew = replacements < MAX_REPLACEMENTS && String(oldNonce) !== String(newNonce);
  if (!next || !inUse || !isNew) return undefined;
  try {
    assertSwapGaslessNonceRefresh(inUse, next);
    return next;
  } catch {
    return undefined;
  }
}

export function classifyResponse(
  answer: SwapGaslessResponse,
  { network, wasAway }: { network: OtherAssetsNetwork; wasAway: boolean },
): ForwardResult {
  const status = answer.gasless_status;
  const isTron = network === "tron";
  const isTaken = isTron ? IN_FLIGHT_STATUSES.includes(status) : isExpectedSubmitStatus(status);
  if (isTaken) {
    const mayBeUnknown = status === "submitting" || status === "verifying_transaction";
    return { kind: "taken", answer, mayBeUnknown };
  }
  // In these cases, the relay may still have accepted the deposit.
  if (isTron || !status || wasAway) return { kind: "uncertain" };
  return failed("GASLESS_REQUEST_INVALID", { isLocked: false, isFollowed: false });
}

export function classifyError(situation: Situation): ForwardResult {
  const { error, isSubmitted, wasAway, hasConfig, isRecovering, order, gasless } = situation;
  const code = extractSwapGaslessErrorCode(error);
  if (!isSubmitted) {
    const isEarly = code === "UNSUPPORTED_CHAIN" && !hasConfig;
    if (wasAway || code === "GASLESS_INTERRUPTED" || isEarly) return { kind: "interrupted" };
    if (code === "GASLESS_SUBMISSION_BUSY") return { kind: "busy" };
    if (code === "UNSUPPORTED_CHAIN")
      return { kind: "failed", failure: { code, isWrongChain: true } };
    if (isVagueCode(code)) return failed(code === NOT_SAVED_CODE ? code : NO_RESPONSE_CODE);
  } else {
    const isVague = code === "GASLESS_REQUEST_INVALID" || code === "GASLESS_REQUEST_FAILED";
    if (isOutcomeUnknown(error, code) || (wasAway && isVague)) return { kind: "uncertain" };
  }
  if (isRecovering) return failed("GASLESS_APPROVAL_RECOVERY_NOT_ALLOWED", { isFollowed: true });

  const { gasless: responseGasless } = fieldsOf(responseDataOf(error));
  const detail = swapGaslessDetailSchema(responseGasless);
  const isStale = code === "GASLESS_NONCE_STALE" && hasCompleteSigningData(responseGasless);
  const replacement = isStale ? replacementFrom(responseGasless, situation) : undefined;
  const errorCode = isStale && !replacement ? "GASLESS_REQUEST_INVALID" : code;
  const hasBroadcastHash =
    !!order?.source_tx_hash ||
    !!gasless?.tx_hash ||
    !!detail?.tx_hash ||
    IN_FLIGHT_STATUSES.includes(detail?.status ?? "");
  const isSafeRebuild = isExplicitSafeRebuildResponse({ error, errorCode, hasBroadcastHash });

  const failWith = (effects: Parameters<typeof failed>[1]) => failed(errorCode, effects);
  if (replacement) return failWith({ replacement, isFollowed: isSubmitted ? false : undefined });
  if (isSafeRebuild) return failWith({ isLocked: false, mayBeUnknown: false, isFollowed: false });
  const mayBeUnknown = isOneOf(SWAP_GASLESS_UNCERTAIN_ERROR_CODES, errorCode) || undefined;
  if (!isSubmitted) {
    const isLocked = isOneOf(SWAP_GASLESS_LOCKING_ERROR_CODES, errorCode) || undefined;
    return failWith({ isLocked, mayBeUnknown });
  }
  if (errorCode === "GASLESS_REQUEST_INVALID" || errorCode === "GASLESS_DETAIL_UNAVAILABLE") {
    return failWith({ isLocked: false, isFollowed: false });
  }
  const isNotSent =
    isOneOf(SWAP_GASLESS_NOT_SENT_ERROR_CODES, errorCode) ||
    (errorCode === "RELAYER_REJECTED" && isSafeRelayerRejectedRetry(detail));
  if (isNotSent) return failWith({ isFollowed: false });
  const failure = { code: errorCode, isRejection: isDefiniteRejection(errorCode) || undefined };
  return { kind: "failed", failure, isLocked: true, mayBeUnknown };
}
