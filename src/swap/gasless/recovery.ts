// What may be done next for a deposit that the relay brings to the chain: it must never be signed twice for one order,
// and never be given up while it may still arrive.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { IN_FLIGHT_STATUSES, type SwapGaslessDetail } from "../relay/gaslessDetail";
import type { SwapOrder } from "../relay/order";
import {
  gaslessErrorCode,
  NO_RESPONSE_CODE,
  NOT_SAVED_CODE,
  type SwapGaslessErrorCode,
} from "./errorCodes";

/**
 * - poll: it is, or may be, under way
 * - stop: signing again can't help
 * - recover_approval: only the approval of what was submitted is to be signed again
 * - execute, retry: it may be signed
 * - rebuild: a new order has to take its place
 */
export type SwapGaslessRecoveryAction =
  | "poll"
  | "stop"
  | "recover_approval"
  | "execute"
  | "retry"
  | "rebuild";

type Code = string | undefined;

const REBUILD_CODES: SwapGaslessErrorCode[] = [
  "GASLESS_DEADLINE_TOO_CLOSE",
  "GASLESS_FEE_CHANGED",
  "GASLESS_SIGNATURE_EXPIRED",
];

const ACTIONS = new Map<Code, SwapGaslessRecoveryAction>([
  ...(
    [
      "GASLESS_APPROVAL_RECOVERY_NOT_ALLOWED",
      "GASLESS_APPROVAL_SIGNATURE_REQUIRED",
      "GASLESS_SUBMITTING",
      "GASLESS_TRANSACTION_VERIFYING",
      "GASLESS_APPROVAL_VERIFICATION_REQUIRED",
      "RELAYER_TIMEOUT",
      "GASLESS_APPROVAL_NOT_CONFIRMED",
    ] satisfies SwapGaslessErrorCode[]
  ).map((code) => [code, "poll"] as const),
  ...(
    [
      "GASLESS_SIGNATURE_INVALID",
      "GASLESS_APPROVAL_REQUIRED",
      "GASLESS_BALANCE_INSUFFICIENT",
      "GASLESS_APPROVAL_SIGNATURE_INVALID",
      "RELAYER_UNAVAILABLE",
    ] satisfies SwapGaslessErrorCode[]
  ).map((code) => [code, "retry"] as const),
  ...REBUILD_CODES.map((code) => [code, "rebuild"] as const),
  [NOT_SAVED_CODE, "retry"],
  [NO_RESPONSE_CODE, "retry"],
]);

/** `localErrorCode`: of the wallet's own last run. */
export const getSwapGaslessEffectiveErrorCode = ({
  localErrorCode,
  errorCode,
  lastError,
}: {
  localErrorCode?: Code;
  errorCode?: Code;
  lastError?: Code;
}): Code => localErrorCode || gaslessErrorCode(errorCode) || gaslessErrorCode(lastError);

export function getSwapGaslessRecoveryAction({
  status,
  errorCode: code,
  hasCompleteReplacement = false,
  hasBroadcastHash = false,
}: {
  status: string | undefined;
  errorCode?: Code;
  /** The relay has sent a request with a new nonce. */
  hasCompleteReplacement?: boolean;
  hasBroadcastHash?: boolean;
}): SwapGaslessRecoveryAction {
  if (IN_FLIGHT_STATUSES.includes(status)) return "poll";
  if (status === "cancelled") return "stop";
  if (status === "approval_signature_required") {
    const isOver =
      code === "GASLESS_APPROVAL_RECOVERY_NOT_ALLOWED" ||
      code === "GASLESS_SAVED_REQUEST_UNAVAILABLE";
    return isOver ? "poll" : "recover_approval";
  }
  if (status === "awaiting_signature" && !code) return "execute";
  if (code === "GASLESS_NONCE_STALE") return hasCompleteReplacement ? "retry" : "rebuild";
  if (code === "RELAYER_REJECTED") {
    return status === "failed" && !hasBroadcastHash ? "retry" : "stop";
  }
  return ACTIONS.get(code) ?? "stop";
}

/** The relay has refused in so many words, before anything went out. */
export const isExplicitSafeRebuildResponse = ({
  error,
  errorCode,
  hasBroadcastHash,
}: {
  error: unknown;
  errorCode: Code;
  hasBroadcastHash: boolean;
}): boolean =>
  !isSubmitTransportFailure(error) &&
  !hasBroadcastHash &&
  (REBUILD_CODES.some((code) => code === errorCode) || errorCode === "GASLESS_NONCE_STALE");

export const isExpectedSubmitStatus = (status: Code): boolean =>
  IN_FLIGHT_STATUSES.includes(status) || status === "approval_signature_required";

/** Such a swap stays among the account's running ones. */
export const shouldPinActiveSwapForGaslessStatus = isExpectedSubmitStatus;

/** Of the detail that comes with "RELAYER_REJECTED". */
export const isSafeRelayerRejectedRetry = (detail: SwapGaslessDetail | undefined): boolean =>
  detail?.status === "failed" && !detail.tx_hash;

/** No answer came, whether or not the request has arrived. */
export const isSubmitTransportFailure = (failure: unknown): boolean =>
  fieldsOf(failure).response === undefined;

type Identity = Record<
  | "accountName"
  | "swapId"
  | "network"
  | "networkMode"
  | "walletAddress"
  | "networkAccountAddress"
  | "privateKeyAddress",
  string | undefined
>;

/** Changes with whatever a run depends on. */
export const swapGaslessExecutionIdentity = ({
  accountName,
  swapId,
  network,
  networkMode,
  walletAddress,
  networkAccountAddress,
  privateKeyAddress,
}: Identity): string =>
  [
    accountName,
    swapId,
    network,
    networkMode,
    walletAddress,
    networkAccountAddress,
    privateKeyAddress,
  ]
    .map((part) => part?.toLowerCase() ?? "")
    .join("|");

/** By what the relay tells, nothing of this request can reach the chain any more. */
export function canNeverArrive(
  gasless: SwapGaslessDetail | undefined,
  status = gasless?.status,
): boolean {
  const { error_code: errorCode, last_error: lastError } = gasless ?? {};
  const action = getSwapGaslessRecoveryAction({
    status,
    errorCode: getSwapGaslessEffectiveErrorCode({ errorCode, lastError }),
  });
  return status === "failed" && (action === "retry" || action === "rebuild");
}

/** Whether the user may give the order up: nothing of his deposit can arrive any more. */
export function canCancelSwapSnapshot({
  order,
  isGasless,
  gasless = order?.gasless,
  gaslessStatus = gasless?.status,
  submissionMayBeUnknown,
}: {
  order: SwapOrder | undefined;
  isGasless: boolean;
  gasless?: SwapGaslessDetail;
  gaslessStatus?: string;
  /** A request may have reached the relay without an answer. */
  submissionMayBeUnknown: boolean;
}): boolean {
  if (order?.status !== "pending" || order.source_tx_hash) return false;
  if (!isGasless || gaslessStatus === "awaiting_signature") return true;
  return !submissionMayBeUnknown && !gasless?.tx_hash && canNeverArrive(gasless, gaslessStatus);
}
