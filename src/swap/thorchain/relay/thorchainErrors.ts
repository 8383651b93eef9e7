// The relay's errors for Thorchain orders that can't be quoted or created, and the messages for the user.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { HttpError } from "@/base/http/httpError";
import type { TextKey } from "@/i18n/keys";
import { isSwapCreateTimeoutError, SWAP_CREATE_TIMEOUT_CODE } from "../../relay/swapRelayClient";

export const THORCHAIN_ACTIVE_ORDER_CODE = "active_order";

const CREATE_FAILED = "createFailed";
const QUOTE_FAILED = "quoteFailed";

const responseOf = (error: unknown) => (error instanceof HttpError ? error.response : undefined);

export const thorchainResponseStatus = (error: unknown): number | undefined =>
  responseOf(error)?.status;

/** The relay's error code, or one for a timeout while an order is being created. Undefined for other errors. */
export function thorchainErrorCode(error: unknown): string | undefined {
  if (isSwapCreateTimeoutError(error)) return SWAP_CREATE_TIMEOUT_CODE;
  const { code } = fieldsOf(responseOf(error)?.data);
  return (typeof code === "string" && code.trim()) || undefined;
}

/** `existingOrderId` is the order that prevents a new one. */
export function mapThorchainSubmitError(error: unknown): {
  code: string;
  existingOrderId?: string;
} {
  const { existing_order_id: id } = fieldsOf(responseOf(error)?.data);
  return {
    code: thorchainErrorCode(error) ?? CREATE_FAILED,
    existingOrderId: typeof id === "string" ? id : undefined,
  };
}

export function mapThorchainQuoteError(error: unknown): string {
  const code = thorchainErrorCode(error);
  return !code || code === CREATE_FAILED || code === SWAP_CREATE_TIMEOUT_CODE ? QUOTE_FAILED : code;
}

const TEXTS = new Map<string, TextKey>([
  ["quote_expired", "trade:form.errors.quoteExpired"],
  ["quote_changed", "trade:form.errors.quoteChanged"],
  [QUOTE_FAILED, "trade:form.errors.quoteFailed"],
  ["trading_halted", "trade:form.errors.tradingHalted"],
  ["unavailable", "trade:form.errors.pairUnavailable"],
  ["gas_estimate_unavailable", "trade:form.errors.pairUnavailable"],
  ["asset_disabled", "trade:form.errors.pairUnavailable"],
  [THORCHAIN_ACTIVE_ORDER_CODE, "trade:form.errors.pendingOrders"],
  ["client_key_conflict", "trade:form.errors.clientKeyConflict"],
  ["amount_below_fee", "trade:form.errors.amountBelowFee"],
  ["amount_below_minimum", "trade:form.errors.amountTooLowToQuote"],
  ["amount_above_minimum", "trade:form.errors.amountTooLowToQuote"],
  ["amount_above_maximum", "trade:form.errors.amountTooHighToQuote"],
  ["asset_mismatch", "trade:form.errors.assetMismatch"],
  [SWAP_CREATE_TIMEOUT_CODE, "trade:form.errors.createTimeout"],
]);

/** Undefined for a code that has no specific message. */
export const knownThorchainErrorKey = (code: string | undefined): TextKey | undefined =>
  TEXTS.get(code ?? "");

export const thorchainErrorI18nKey = (code: string | undefined): TextKey =>
  knownThorchainErrorKey(code) ?? "trade:form.errors.createFailed";

const REASONS = {
  trading_halted: "trade:selectSheet.reasons.trading_halted",
  pool_unavailable: "trade:selectSheet.reasons.pool_unavailable",
  asset_disabled: "trade:selectSheet.reasons.asset_disabled",
  asset_not_configured: "trade:selectSheet.reasons.asset_not_configured",
} satisfies Record<string, TextKey>;

/** Why a coin can't be selected. Undefined for an unknown reason. */
export const counterAssetReasonKey = (reason: string | undefined): TextKey | undefined =>
  reason && Object.hasOwn(REASONS, reason) ? REASONS[reason as keyof typeof REASONS] : undefined;
