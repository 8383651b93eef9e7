// Why an order couldn't be created, and the message that the user sees.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { HttpError } from "@/base/http/httpError";
import { InvalidResponseError } from "@/base/validation/parseResponse";
import type { TextKey } from "@/i18n/keys";
import { reachability } from "@/platform/reachability";
import {
  extractSwapGaslessErrorCode,
  isSwapGaslessUserErrorCode,
  NO_RESPONSE_CODE,
  NOT_SAVED_CODE,
  responseDataOf,
  swapGaslessErrorTranslationKey,
} from "../gasless/errorCodes";
import { SwapNvtPaymentError } from "../payment/tokenPaymentRules";
import { isSwapCreateTimeoutError, SWAP_CREATE_TIMEOUT_CODE } from "../relay/swapRelayClient";

export const SWAP_MAINTENANCE_CODE = "SWAP_MAINTENANCE";
export const CLIENT_UPDATE_REQUIRED_CODE = "CLIENT_UPDATE_REQUIRED";
export const TOO_MANY_OPEN_ORDERS_CODE = "TOO_MANY_OPEN_ORDERS";
export const CREATE_ALREADY_EXISTS_CODE = "CREATE_ALREADY_EXISTS";
export const CREATE_IN_PROGRESS_CODE = "CREATE_IN_PROGRESS";
export const SWAP_AMOUNT_BELOW_FEE_CODE = "SWAP_AMOUNT_BELOW_FEE";

const RELAY_CODES = [
  SWAP_MAINTENANCE_CODE,
  CLIENT_UPDATE_REQUIRED_CODE,
  TOO_MANY_OPEN_ORDERS_CODE,
  CREATE_ALREADY_EXISTS_CODE,
  CREATE_IN_PROGRESS_CODE,
];

/** Undefined unless the error has one of `RELAY_CODES`. */
export function extractRelayErrorCode(failure: unknown): string | undefined {
  const { code } = fieldsOf(responseDataOf(failure));
  return typeof code === "string" ? RELAY_CODES.find((known) => known === code.trim()) : undefined;
}

/** Gateways respond with HTML pages, which aren't messages for the user. */
const isHtml = (text: string) => /^\s*</.test(text);

/**
 * All messages in the error, starting with the relay's own. Those of the HTTP client are left out, since they mean
 * nothing to users.
 */
function textsOf(failure: unknown): string[] {
  const body = responseDataOf(failure);
  const { error, message, detail } = fieldsOf(body);
  const errorMessage =
    failure instanceof Error && !(failure instanceof HttpError) && failure.message;
  return [body, error, message, detail, errorMessage].filter(
    (text): text is string => typeof text === "string" && text.trim() !== "" && !isHtml(text),
  );
}

const BELOW_FEE_PATTERN =
  /amount (too small to cover|must (exceed|be greater than)) (the current swap )?fee/i;

export const isRelayAmountBelowFeeError = (failure: unknown): boolean =>
  textsOf(failure).some((text) => BELOW_FEE_PATTERN.test(text));

/** The response was lost or couldn't be parsed, so the service may have created the order. */
export const mayHaveArrived = (failure: unknown): boolean =>
  isSwapCreateTimeoutError(failure) ||
  failure instanceof InvalidResponseError ||
  (failure instanceof HttpError &&
    !failure.response &&
    failure.code !== "ERR_UNSENT" &&
    reachability.isConnected() !== false);

/** `value` is a code or a message, usually the relay's own. Empty if there's nothing that a user could understand. */
export type SwapSubmitError = { isGasless: boolean; value: string };

/** `isGasless` means that the network fee was to be paid in the stablecoin, through the relay's forwarder. */
export function mapSwapSubmitError(failure: unknown, isGasless: boolean): SwapSubmitError {
  const own = (value: string): SwapSubmitError => ({ isGasless: false, value });
  if (failure instanceof SwapNvtPaymentError) return own(NOT_SAVED_CODE);
  if (mayHaveArrived(failure)) return own(SWAP_CREATE_TIMEOUT_CODE);
  if (failure instanceof HttpError && !failure.response) return own(NO_RESPONSE_CODE);
  const code = extractRelayErrorCode(failure);
  if (code) return own(code);
  if (isRelayAmountBelowFeeError(failure)) return own(SWAP_AMOUNT_BELOW_FEE_CODE);
  if (isGasless) {
    const value = extractSwapGaslessErrorCode(failure);
    if (isSwapGaslessUserErrorCode(value)) return { isGasless: true, value };
  }
  const [text = ""] = textsOf(failure);
  return own(/^[A-Z][A-Z0-9_]*$/.test(text.trim()) ? "" : text);
}

const TEXTS: Partial<Record<string, TextKey>> = {
  [NOT_SAVED_CODE]: "otherAssets:swap.nvtGas.errors.storage",
  [CLIENT_UPDATE_REQUIRED_CODE]: "common:updateDescription",
  [TOO_MANY_OPEN_ORDERS_CODE]: "trade:form.errors.tooManyOpenOrders",
  [CREATE_ALREADY_EXISTS_CODE]: "trade:form.errors.orderAlreadyExists",
  [CREATE_IN_PROGRESS_CODE]: "trade:form.errors.orderCreateInProgress",
  [SWAP_AMOUNT_BELOW_FEE_CODE]: "trade:form.errors.amountBelowSwapFee",
  [SWAP_CREATE_TIMEOUT_CODE]: "trade:form.errors.createTimeout",
  [NO_RESPONSE_CODE]: "common:networkUnstable",
  "": "trade:form.errors.createFailed",
};

/** Undefined if `value` is already a message, or if it's the code for maintenance, which has its own prompt. */
export function swapSubmitErrorKey({ isGasless, value }: SwapSubmitError): TextKey | undefined {
  if (isGasless) return swapGaslessErrorTranslationKey(value);
  return Object.hasOwn(TEXTS, value) ? TEXTS[value] : undefined;
}
