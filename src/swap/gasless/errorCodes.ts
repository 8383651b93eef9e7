// Error codes of deposits whose network fee is paid in the stablecoin, and the messages that users see for them.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { messageOf } from "@/base/errors/messageOf";
import type { PathIn, TextKey } from "@/i18n/keys";
import { normalizeOrderChain, swapChainNativeSymbol } from "../relay/swapChains";

const PREFIX = "swap.gasless.errors.";
type Kind =
  PathIn<"otherAssets"> extends infer Path
    ? Path extends `swap.gasless.errors.${infer Name}`
      ? Name
      : never
    : never;

const KINDS = {
  UNSUPPORTED_CHAIN: "unavailable",
  GASLESS_DEADLINE_TOO_CLOSE: "signatureExpired",
  GASLESS_APPROVAL_SIGNATURE_REQUIRED: "approvalSignatureInvalid",
  GASLESS_APPROVAL_RECOVERY_NOT_ALLOWED: "pollUnknown",
  GASLESS_SAVED_REQUEST_UNAVAILABLE: "pollUnknown",
  GAS_PAYMENT_METHOD_INVALID: "unavailable",
  USDT_GAS_NOT_ALLOWED: "unavailable",
  USDT_GAS_UNSUPPORTED: "unavailable",
  INVALID_AMOUNT: "invalidAmount",
  RELAYER_UNAVAILABLE: "relayerUnavailable",
  GASLESS_REQUEST_INVALID: "invalidRequest",
  GASLESS_PERMIT_NOT_SUPPORTED: "invalidRequest",
  GASLESS_PERMIT_SIGNATURE_INVALID: "nonceStale",
  GASLESS_PERMIT_NOT_ELIGIBLE: "invalidRequest",
  GASLESS_PERMIT_NOT_ALLOWED: "invalidRequest",
  GASLESS_SIGNATURE_INVALID: "signatureInvalid",
  GASLESS_SIGNATURE_EXPIRED: "signatureExpired",
  SWAP_NOT_FOUND: "orderUnavailable",
  ORDER_NOT_PENDING: "orderUnavailable",
  GASLESS_SUBMITTING: "submitting",
  GASLESS_TRANSACTION_VERIFYING: "pollUnknown",
  GASLESS_NONCE_STALE: "nonceStale",
  GASLESS_NONCE_RESERVED: "previousTransactionPending",
  /** `OWN_TEXTS` takes precedence. */
  GASLESS_BALANCE_INSUFFICIENT: "balanceInsufficient",
  GASLESS_APPROVAL_REQUIRED: "approvalRequired",
  GASLESS_APPROVAL_SPONSORSHIP_USED: "sponsorshipUsed",
  GASLESS_APPROVAL_VERIFICATION_REQUIRED: "approvalNotConfirmed",
  GASLESS_APPROVAL_NOT_CONFIRMED: "approvalNotConfirmed",
  GASLESS_APPROVAL_SIGNATURE_INVALID: "approvalSignatureInvalid",
  GASLESS_FEE_CHANGED: "feeChanged",
  GASLESS_DETAIL_UNAVAILABLE: "invalidRequest",
  RELAYER_REJECTED: "relayerRejected",
  RELAYER_TIMEOUT: "pollUnknown",
  GASLESS_REQUEST_FAILED: "failed",
} satisfies Record<string, Kind>;

export type SwapGaslessErrorCode = keyof typeof KINDS;
export const SWAP_GASLESS_ERROR_CODES = Object.keys(KINDS) as SwapGaslessErrorCode[];

type Code = string | undefined;

const isOneOf = (codes: readonly SwapGaslessErrorCode[], code: Code): boolean =>
  codes.some((one) => one === code);

/** After any of these errors, the deposit may already be in progress. */
const SWAP_GASLESS_DONT_RETRY_ERROR_CODES: readonly SwapGaslessErrorCode[] = [
  "GASLESS_APPROVAL_RECOVERY_NOT_ALLOWED",
  "GASLESS_SAVED_REQUEST_UNAVAILABLE",
  "GASLESS_SUBMITTING",
  "GASLESS_TRANSACTION_VERIFYING",
  "GASLESS_APPROVAL_VERIFICATION_REQUIRED",
  "GASLESS_APPROVAL_NOT_CONFIRMED",
  "RELAYER_TIMEOUT",
];

export const isSwapGaslessDontRetryError = (code: Code): boolean =>
  isOneOf(SWAP_GASLESS_DONT_RETRY_ERROR_CODES, code);

/**
 * Whether the relay clearly refused what it was sent. That's not certain after "RELAYER_REJECTED", since part of it may
 * be on the chain, or after "GASLESS_APPROVAL_SIGNATURE_REQUIRED", since the relay has the deposit and waits for a new
 * approval.
 */
export const isDefiniteRejection = (code: string): boolean =>
  Object.hasOwn(KINDS, code) &&
  !isVagueCode(code) &&
  !isSwapGaslessDontRetryError(code) &&
  !["RELAYER_REJECTED", "GASLESS_APPROVAL_SIGNATURE_REQUIRED"].includes(code);

export const shouldShowSwapGaslessErrorToast = (code: Code): boolean =>
  !isSwapGaslessDontRetryError(code) && code !== "GASLESS_NONCE_RESERVED";

export const isSwapGaslessUserErrorCode = (code: string): boolean =>
  Object.hasOwn(KINDS, code) || code.startsWith("GASLESS_");

/** Finds the first word in capital letters. */
export const gaslessErrorCode = (text: unknown): Code =>
  typeof text === "string" ? /\b[A-Z][A-Z0-9_]+\b/.exec(text)?.[0] : undefined;

export const responseDataOf = (failure: unknown): unknown =>
  fieldsOf(fieldsOf(failure).response).data;

export function extractSwapGaslessErrorCode(failure: unknown): string {
  const body = responseDataOf(failure);
  const { code, error, message } = fieldsOf(body);
  if (typeof code === "string") return code;
  const texts = [body, error, message, messageOf(failure)];
  return texts.map(gaslessErrorCode).find(Boolean) ?? "GASLESS_REQUEST_FAILED";
}

/** The device couldn't save its record of a step, so the wallet stopped before paying. */
export const NOT_SAVED_CODE = "SWAP_NVT_GAS_STORAGE";

/** Something failed before anything was submitted, usually because a chain or service didn't respond. */
export const NO_RESPONSE_CODE = "SWAP_NETWORK";

/** The code doesn't say what went wrong. */
export const isVagueCode = (code: string): boolean =>
  code === "GASLESS_REQUEST_FAILED" || !isSwapGaslessUserErrorCode(code);

const OWN_TEXTS: Partial<Record<string, TextKey>> = {
  [NOT_SAVED_CODE]: "otherAssets:swap.nvtGas.errors.storage",
  [NO_RESPONSE_CODE]: "common:networkUnstable",
  GASLESS_BALANCE_INSUFFICIENT: "common:amountPlusGasExceedsBalance",
  TOO_MANY_OPEN_ORDERS: "trade:form.errors.tooManyOpenOrders",
};

/** The message may contain {{token}} and {{nativeSymbol}}. */
export function swapGaslessErrorTranslationKey(code: Code = ""): TextKey {
  if (Object.hasOwn(OWN_TEXTS, code)) return OWN_TEXTS[code]!;
  const kind: Kind = Object.hasOwn(KINDS, code) ? KINDS[code as SwapGaslessErrorCode] : "failed";
  return `otherAssets:${PREFIX}${kind}`;
}

export const gaslessNativeSymbol = (chain: string | undefined): string =>
  swapChainNativeSymbol(normalizeOrderChain(chain)) || "ETH";
