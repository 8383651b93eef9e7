// Maps the transfer relay's errors to what the user is told, and to whether the user may try again. "do_not_retry"
// means that the transfer may be in progress or already carried out.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { messageOf } from "@/base/errors/messageOf";
import { isTimeoutError } from "@/base/errors/connectionErrors";
import type { PathIn } from "@/i18n/keys";
import { SavedRequestUnavailableError } from "../saved/submissionStore";

type ExecutionCode =
  /** Preparing or signing failed before this run sent anything. */
  | "SIGN"
  /** The relay responded with an error code, which is the error's `message`. */
  | "SUBMIT"
  /** The relay has the transfer, but its outcome is unknown. */
  | "POLL"
  | "FAILED"
  | "EXPIRED"
  /** Confirmed, but the relay doesn't report a transaction. */
  | "MISSING_TX"
  /** An earlier request has already made this payment. */
  | "ALREADY_EXECUTED";

export class TransferGaslessExecutionError extends Error {
  override readonly name = "TransferGaslessExecutionError";

  constructor(
    message: string,
    readonly code: ExecutionCode = "SUBMIT",
  ) {
    super(message);
  }
}

/** An earlier transfer from this sender may still be carried out. Nothing was signed for the new one. */
export class PreviousRelayTransferPendingError extends SavedRequestUnavailableError {}

export const alreadyExecuted = () =>
  new TransferGaslessExecutionError("ALREADY_EXECUTED", "ALREADY_EXECUTED");

const UNKNOWN_OUTCOME_CODES = [
  "APPROVAL_SIGNATURE_REQUIRED",
  "TRANSFER_SUBMISSION_UNCERTAIN",
  "TRANSFER_APPROVAL_RECOVERY_NOT_ALLOWED",
  "GASLESS_SAVED_REQUEST_UNAVAILABLE",
];

/**
 * Whether the relay has the transfer, or may have it. If so, the user must not pay again. `isAdmitted`: the relay had
 * accepted the transfer before the error.
 */
export const isTransferOutcomeUnknown = (message: string, isAdmitted: boolean): boolean =>
  UNKNOWN_OUTCOME_CODES.includes(message) || (isAdmitted && message === "UNSUPPORTED_CHAIN");

/** First the relay's codes, then the wallet's own. */
export const TRANSFER_GASLESS_ERROR_CODES = [
  "ALLOWANCE_NOT_ZERO",
  "SPONSORSHIP_ALREADY_USED",
  "TRANSFER_SIGNATURE_INVALID",
  "TRANSFER_NOT_SUBMITTABLE",
  "APPROVAL_TRANSACTION_INVALID",
  "RELAYER_UNAVAILABLE",
  "RATE_LIMITED",
  "UNSUPPORTED_CHAIN",
  "UNSUPPORTED_TOKEN",
  "UNSUPPORTED_ASSET",
  "EXPIRED",
  "FAILED",
  "POLL_TIMEOUT",
  "MISSING_TX",
  "ALREADY_EXECUTED",
] as const;
type ErrorCode = (typeof TRANSFER_GASLESS_ERROR_CODES)[number];

type MessageKey =
  PathIn<"otherAssets"> extends infer Path
    ? Path extends `send.transferGaslessErrors.${infer Name}`
      ? Name
      : never
    : never;

export type TransferGaslessErrorMapping = {
  code: ErrorCode | "GENERIC";
  messageKey: MessageKey;
  allowRetry: boolean;
  action: "retry" | "refresh" | "resign" | "needs_onchain_approve" | "do_not_retry";
};

export const transferGaslessErrorTranslationKey = <K extends MessageKey>(
  messageKey: K,
): `otherAssets:send.transferGaslessErrors.${K}` =>
  `otherAssets:send.transferGaslessErrors.${messageKey}`;

const isCode = (text: string) => /^[A-Z][A-Z0-9_]+$/.test(text.trim());

function codeOfExecution({ code, message }: TransferGaslessExecutionError): string | undefined {
  if (code === "POLL") return "POLL_TIMEOUT";
  if (code === "MISSING_TX" || code === "EXPIRED" || code === "ALREADY_EXECUTED") return code;
  if (isCode(message)) return message.trim();
  return code === "FAILED" ? "FAILED" : undefined;
}

/**
 * The wallet's or the relay's error code. If there's none, it's derived from status 429 or from the first word in
 * capitals in the response or the error's message.
 */
export function extractTransferGaslessErrorCode(error: unknown): string {
  const own = error instanceof TransferGaslessExecutionError ? codeOfExecution(error) : undefined;
  if (own) return own;
  const { status, data } = fieldsOf(fieldsOf(error).response);
  const body = fieldsOf(data);
  if (typeof body.code === "string" && body.code.trim()) return body.code.trim();
  if (status === 429) return "RATE_LIMITED";
  const sources = [data, body.error, body.message, messageOf(error)];
  const codes = sources.map((text) =>
    typeof text === "string" ? /\b[A-Z][A-Z0-9_]+\b/.exec(text)?.[0] : undefined,
  );
  return codes.find(Boolean) ?? "GENERIC";
}

type Row = Omit<TransferGaslessErrorMapping, "code">;
const row = (messageKey: MessageKey, action: Row["action"]): Row => ({
  messageKey,
  action,
  allowRetry: action !== "do_not_retry" && action !== "needs_onchain_approve",
});

const UNSUPPORTED = row("unsupported", "refresh");
const ROWS: Record<ErrorCode, Row> = {
  ALLOWANCE_NOT_ZERO: row("needsOnchainApprove", "needs_onchain_approve"),
  SPONSORSHIP_ALREADY_USED: row("needsOnchainApprove", "needs_onchain_approve"),
  TRANSFER_SIGNATURE_INVALID: row("signatureInvalid", "resign"),
  TRANSFER_NOT_SUBMITTABLE: row("signatureInvalid", "resign"),
  APPROVAL_TRANSACTION_INVALID: row("approvalInvalid", "resign"),
  RELAYER_UNAVAILABLE: row("relayerUnavailable", "refresh"),
  RATE_LIMITED: row("rateLimited", "retry"),
  UNSUPPORTED_CHAIN: UNSUPPORTED,
  UNSUPPORTED_TOKEN: UNSUPPORTED,
  UNSUPPORTED_ASSET: UNSUPPORTED,
  EXPIRED: row("expired", "resign"),
  FAILED: row("failed", "retry"),
  POLL_TIMEOUT: row("timeout", "do_not_retry"),
  MISSING_TX: row("unknown", "do_not_retry"),
  ALREADY_EXECUTED: row("unknown", "do_not_retry"),
};

const isKnown = (code: string): code is ErrorCode => Object.hasOwn(ROWS, code);

/** `transferAdmitted`: the relay had accepted the transfer before the error. */
export function mapTransferGaslessError(
  error: unknown,
  { transferAdmitted = false }: { transferAdmitted?: boolean } = {},
): TransferGaslessErrorMapping {
  if (isTimeoutError(error)) {
    return {
      code: "POLL_TIMEOUT",
      ...row("timeout", transferAdmitted ? "do_not_retry" : "retry"),
    };
  }
  const code = extractTransferGaslessErrorCode(error);
  if (code.startsWith("UNSUPPORTED_")) return { code: "UNSUPPORTED_ASSET", ...UNSUPPORTED };
  return isKnown(code) ? { code, ...ROWS[code] } : { code: "GENERIC", ...row("generic", "retry") };
}
