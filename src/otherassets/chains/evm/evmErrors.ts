// What a failed transfer on an EVM chain means to the user. Nodes word their errors differently.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { messageOf } from "@/base/errors/messageOf";
import { HttpError } from "@/base/http/httpError";
import type { TextKey } from "@/i18n/keys";

/** The first match wins. */
const KINDS = {
  rejected: /user rejected|rejected the request|\b4001\b/,
  insufficientFunds: /insufficient funds/,
  nonceTooLow: /nonce too low|nonce.*already been used|lower than the current nonce/s,
  pendingDuplicate:
    /already known|known transaction|replacement transaction underpriced|replacement fee too low/,
  gasTooLow:
    /intrinsic gas too low|gas required exceeds|exceeds allowance|maxfeepergas less than|max fee per gas less than|feecap less than/,
  executionReverted: /reverted/,
  network:
    /timeout|timed out|network error|network request failed|failed to fetch|econnaborted|err_network|429|rate limit|too many requests/,
};
type EvmErrorKind = keyof typeof KINDS | "unknown";

export const EVM_ERROR_KEY = {
  insufficientFunds: "common:evmErrors.insufficientFunds",
  nonceTooLow: "common:evmErrors.nonceTooLow",
  gasTooLow: "common:evmErrors.gasTooLow",
  executionReverted: "common:evmErrors.executionReverted",
  pendingDuplicate: "common:evmErrors.pendingDuplicate",
  rejected: "common:evmErrors.rejected",
  network: "common:evmErrors.network",
  unknown: "common:evmErrors.unknown",
} satisfies Record<EvmErrorKind, TextKey>;

/** The client library keeps the short message and the details separate from the full message. */
const libraryMessages = (error: unknown): string[] | undefined => {
  const { shortMessage, details } = fieldsOf(error);
  if (typeof shortMessage !== "string") return undefined;
  return [shortMessage, typeof details === "string" ? details : ""].filter(Boolean);
};

/** The library reports every failed request as an unknown error, so this looks for the HTTP error that caused it. */
function hasNoResponse(error: unknown): boolean {
  for (let cause = error; cause instanceof Error; cause = cause.cause) {
    if (cause instanceof HttpError) return ["ETIMEDOUT", "ERR_NETWORK"].includes(cause.code);
  }
  return false;
}

export function classifyEvmError(error: unknown): EvmErrorKind {
  if (hasNoResponse(error)) return "network";
  const { code } = fieldsOf(error);
  const messages = [...(libraryMessages(error) ?? []), typeof code === "string" ? code : ""];
  const text = [...messages, messageOf(error)].join(" | ").toLowerCase();
  const kinds = Object.keys(KINDS) as (keyof typeof KINDS)[];
  return kinds.find((kind) => KINDS[kind].test(text)) ?? "unknown";
}

export const evmErrorLogDetail = (error: unknown): string =>
  libraryMessages(error)?.join(" | ") ?? messageOf(error);
