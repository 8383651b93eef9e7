// What becomes of a deposit at the swap relay after each answer, and after none. One that may have arrived is never
// signed again.
import { fieldsOf } from "@/base/answers/fieldsOf";
import { messageOf } from "@/base/failures/messageOf";
import {
  hasCompleteSigningData,
  IN_FLIGHT_STATUSES,
  swapGaslessDetail,
  type SwapGaslessDetail,
} from "../relay/gaslessDetail";
import type { SwapOrder } from "../relay/order";
import {
  extractSwapGaslessErrorCode,
  isVagueCode,
  NO_ANSWER_CODE,
  NOT_SAVED_CODE,
  relayAnswerOf,
  type SwapGaslessErrorCode,
} from "./errorCodes";
import { assertSwapGaslessNonceRefresh } from "./payload";
import {
  getSwapGaslessEffectiveErrorCode,
  isExplicitSafeRebuildResponse,
  isSafeRelayerRejectedRetry,
  isSubmitTransportFailure,
} from "./recovery";

type Codes = readonly SwapGaslessErrorCode[];
type Code = string | undefined;

const isOneOf = (codes: Codes, code: Code) => codes.some((one) => one === code);

/** What the relay may say of an order that can be signed all the same. */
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
const MOST_REPLACEMENTS = 2;

export const isRefreshable = (code: Code): boolean =>
  isOneOf(SWAP_GASLESS_REFRESHABLE_ERROR_CODES, code);

export type RunFailure = { code: string; message: string };

export function readFailure(error: unknown): RunFailure {
  const code = extractSwapGaslessErrorCode(error);
  const { error: said, message } = fieldsOf(relayAnswerOf(error));
  const texts = [said, message, messageOf(error)];
  return {
    code,
    message: texts.find((text): text is string => typeof text === "string" && !!text) ?? code,
  };
}

/** The failure that counts for what the screen shows. */
export function shownErrorCode({
  status,
  localCode,
  pollOnly,
  gasless,
  order,
}: {
  status: Code;
  localCode: Code;
  pollOnly: boolean;
  gasless: SwapGaslessDetail | undefined;
  order: SwapOrder | undefined;
}): Code {
  const ofRelay = { errorCode: gasless?.error_code, lastError: gasless?.last_error };
  const isFresh =
    !localCode &&
    !pollOnly &&
    !gasless?.tx_hash &&
    !order?.source_tx_hash &&
    status === "awaiting_signature";
  const relayCode = getSwapGaslessEffectiveErrorCode(ofRelay);
  if (isFresh && isRefreshable(relayCode)) return undefined;
  return getSwapGaslessEffectiveErrorCode({ localErrorCode: localCode, ...ofRelay });
}

/** An answer that doesn't say whether the relay has taken the deposit. */
function tellsNothing(error: unknown, code: string): boolean {
  if (isSubmitTransportFailure(error)) return true;
  const { status } = fieldsOf(fieldsOf(error).response);
  const isFault = typeof status === "number" && (status === 408 || status >= 500);
  return isFault && isVagueCode(code);
}

export type Judgement =
  /** The app went away: the run begins anew when it comes back. */
  | { kind: "interrupted" }
  /** The relay may have the deposit. */
  | { kind: "uncertain" }
  | { kind: "otherChain"; failure: RunFailure }
  /** An approval can't be renewed. */
  | { kind: "noRecovery" }
  | {
      kind: "refused";
      failure: RunFailure;
      /** The relay's request with a new nonce. */
      replacement?: SwapGaslessDetail;
      /** Where it is missing, all stays as it is. */
      isLocked?: boolean;
      mayBeUnknown?: boolean;
      /** Nothing of this order is under way. */
      isOver: boolean;
    };

type Situation = {
  error: unknown;
  isSubmitted: boolean;
  /** The app was not in front at some moment of the run, or isn't now. */
  wasAway: boolean;
  hasConfig: boolean;
  isRecovering: boolean;
  order: SwapOrder | undefined;
  /** As the order tells it, and as it was signed. */
  gasless: SwapGaslessDetail | undefined;
  inUse: SwapGaslessDetail | undefined;
  /** Requests with a new nonce that were taken before. */
  replacements: number;
};

function replacementFrom(
  answer: unknown,
  { inUse, replacements }: Situation,
): SwapGaslessDetail | undefined {
  const next = swapGaslessDetail(answer);
  const [oldNonce, newNonce] = [inUse, next].map((detail) => detail?.forward_request?.nonce);
  const isNew = replacements < MOST_REPLACEMENTS && String(oldNonce) !== String(newNonce);
  if (!next || !inUse || !isNew) return undefined;
  try {
    assertSwapGaslessNonceRefresh(inUse, next);
    return next;
  } catch {
    return undefined;
  }
}

export function judgeFailure(situation: Situation): Judgement {
  const { error, isSubmitted, wasAway, hasConfig, isRecovering, order, gasless } = situation;
  let failure = readFailure(error);
  const { code } = failure;
  if (!isSubmitted) {
    const isEarly = code === "UNSUPPORTED_CHAIN" && !hasConfig;
    if (wasAway || code === "GASLESS_INTERRUPTED" || isEarly) return { kind: "interrupted" };
    if (code === "UNSUPPORTED_CHAIN") return { kind: "otherChain", failure };
    if (isVagueCode(code) && code !== NOT_SAVED_CODE) {
      return { kind: "refused", failure: { ...failure, code: NO_ANSWER_CODE }, isOver: false };
    }
  } else {
    const isVague = code === "GASLESS_REQUEST_INVALID" || code === "GASLESS_REQUEST_FAILED";
    if (tellsNothing(error, code) || (wasAway && isVague)) return { kind: "uncertain" };
  }
  if (isRecovering) return { kind: "noRecovery" };

  const { gasless: answered } = fieldsOf(relayAnswerOf(error));
  const detail = swapGaslessDetail(answered);
  let replacement: SwapGaslessDetail | undefined;
  if (code === "GASLESS_NONCE_STALE" && hasCompleteSigningData(answered)) {
    replacement = replacementFrom(answered, situation);
    if (!replacement) {
      failure = { code: "GASLESS_REQUEST_INVALID", message: "GASLESS_REQUEST_INVALID" };
    }
  }
  const { code: errorCode } = failure;
  const hasBroadcastHash =
    !!order?.source_tx_hash ||
    !!gasless?.tx_hash ||
    !!detail?.tx_hash ||
    IN_FLIGHT_STATUSES.includes(detail?.status ?? "");
  const isSafeRebuild = isExplicitSafeRebuildResponse({ error, errorCode, hasBroadcastHash });
  const isNotSent =
    replacement !== undefined ||
    isSafeRebuild ||
    isOneOf(SWAP_GASLESS_NOT_SENT_ERROR_CODES, errorCode) ||
    (errorCode === "RELAYER_REJECTED" && isSafeRelayerRejectedRetry(detail));
  const isMalformed =
    errorCode === "GASLESS_REQUEST_INVALID" || errorCode === "GASLESS_DETAIL_UNAVAILABLE";

  const isOver = (isSafeRebuild && !replacement) || (isSubmitted && (isNotSent || isMalformed));
  const lock = (): boolean | undefined => {
    if (isSubmitted && isMalformed) return false;
    if (isSubmitted && !isNotSent) return true;
    if (replacement) return undefined;
    if (isSafeRebuild) return false;
    return isOneOf(SWAP_GASLESS_LOCKING_ERROR_CODES, errorCode) || undefined;
  };
  return {
    kind: "refused",
    failure,
    replacement,
    isLocked: lock(),
    mayBeUnknown: isOneOf(SWAP_GASLESS_UNCERTAIN_ERROR_CODES, errorCode)
      ? true
      : isSafeRebuild && !replacement
        ? false
        : undefined,
    isOver,
  };
}
