// Decides what can be done next about a deposit that the relay sends to the chain. An order's deposit must never be
// paid twice, and the order must not be canceled while its deposit may still arrive.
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
 * - poll: the deposit is or may be in progress
 * - stop: signing again can't help
 * - recover_approval: only the approval of the submitted request may be signed again
 * - execute, retry: the deposit may be signed
 * - rebuild: the user has to create a new order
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

/** `localErrorCode` comes from the wallet's own last run or chain check. */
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

/** The relay clearly refused the request before sending anything to the chain. */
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

/** Whether the swap stays among the account's active swaps. */
export const shouldPinActiveSwapForGaslessStatus = isExpectedSubmitStatus;

/** Whether the deposit can be signed again after "RELAYER_REJECTED". `detail` comes with that error. */
export const isSafeRelayerRejectedRetry = (detail: SwapGaslessDetail | undefined): boolean =>
  detail?.status === "failed" && !detail.tx_hash;

/** There was no response, but the request may have arrived. */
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

/** A run is only valid as long as this stays the same. */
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

/** Whether the request can no longer reach the chain, according to the relay. */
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

/** Whether the user may cancel the order. They can't while the relay may be sending its deposit. */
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
  /** The relay has or may have a request whose outcome isn't known yet. */
  submissionMayBeUnknown: boolean;
}): boolean {
  if (order?.status !== "pending" || order.source_tx_hash) return false;
  if (!isGasless || gaslessStatus === "awaiting_signature") return true;
  return !submissionMayBeUnknown && !gasless?.tx_hash && canNeverArrive(gasless, gaslessStatus);
}
