// Why a coin deposit failed, and the message for the user.
import { BITCOIN_DECIMALS } from "@/base/addresses/bitcoinAddress";
import {
  SOLANA_DECIMALS,
  SOLANA_RENT_EXEMPT_FALLBACK_LAMPORTS,
} from "@/base/addresses/solanaAddress";
import { isChunkLoadError } from "@/base/errors/isChunkLoadError";
import type { KeyedText, TextKey, TextValues } from "@/i18n/keys";
import { fromBaseUnits } from "@/otherassets/assets/units";
import { BITCOIN_TRANSFER_FAILURE_KEY } from "@/otherassets/chains/bitcoin/bitcoinFailureKeys";
import type { SelectionFailure } from "@/otherassets/chains/coinSelection";
import { classifyEvmError } from "@/otherassets/chains/evm/evmErrors";
import { BroadcastError } from "@/otherassets/chains/keptBroadcast";
import {
  ZCASH_BROADCAST_FAILURE_KEY,
  ZCASH_TRANSFER_FAILURE_KEY,
} from "@/otherassets/chains/zcash/zcashFailureKeys";
import {
  type KeptTransfer,
  PreviousTransferPendingError,
  TransferNotSavedError,
} from "@/otherassets/kept/keptTransfer";
import { knownThorchainErrorKey, thorchainErrorCode } from "../relay/thorchainErrors";

type Reason =
  /** The relay's instructions are inconsistent, or don't match the order or the wallet. */
  | "invalid_deposit"
  | "unsupported_chain"
  | "expired"
  | "insufficient_funds"
  /** The fee or other data couldn't be fetched, or the fee is too high. */
  | "gas_unavailable";

export class ThorchainDepositError extends Error {
  override readonly name = "ThorchainDepositError";

  constructor(
    readonly reason: Reason,
    /** A more specific message for the user than the one for `reason`. */
    readonly said?: KeyedText,
  ) {
    super(reason);
  }
}

const FEE_UNKNOWN = "trade:form.errors.gasFeeRefreshFailed" as const;
const TOO_LITTLE = "otherAssets:swap.errors.insufficientTokenBalance" as const;
const SUBMIT_FAILED = "otherAssets:swap.autoSend.submitFailed";

const REASONS = {
  invalid_deposit: "trade:form.errors.assetMismatch",
  unsupported_chain: "trade:form.errors.pairUnavailable",
  expired: "trade:form.errors.quoteExpired",
  insufficient_funds: TOO_LITTLE,
  gas_unavailable: FEE_UNKNOWN,
} satisfies Record<Reason, TextKey>;

/** The message if no UTXOs could be selected for a deposit. `minUnits` is the smallest amount that can be sent. */
export function selectionText(
  reason: SelectionFailure,
  minUnits: bigint,
  isZcash: boolean,
): KeyedText {
  const keys = isZcash
    ? { ...ZCASH_TRANSFER_FAILURE_KEY, feeRateTooHigh: FEE_UNKNOWN }
    : BITCOIN_TRANSFER_FAILURE_KEY;
  return reason === "insufficientFunds"
    ? { key: TOO_LITTLE }
    : { key: keys[reason], values: { amount: fromBaseUnits(minUnits, BITCOIN_DECIMALS) } };
}

export const rentText = (
  whose: "senderBelowRent" | "recipientBelowRent",
  lamports: bigint | string | undefined,
): KeyedText => ({
  key:
    whose === "senderBelowRent"
      ? "otherAssets:send.solanaSenderRentMinimum"
      : "otherAssets:send.solanaRecipientRentMinimum",
  values: {
    amount: fromBaseUnits(
      BigInt(lamports ?? 0) || SOLANA_RENT_EXEMPT_FALLBACK_LAMPORTS,
      SOLANA_DECIMALS,
    ),
  },
});

/** For a signed transfer that a node rejected, or that can never go through. */
function broadcastErrorText(
  { reason, detail, cause }: BroadcastError,
  kept?: KeptTransfer,
): KeyedText {
  switch (reason) {
    case "insufficientFunds":
      return { key: TOO_LITTLE };
    case "senderBelowRent":
    case "recipientBelowRent":
      return rentText(reason, kept?.rentExemptMinimum);
    case "expired":
    case "transient":
      return { key: FEE_UNKNOWN };
    case "feeTooLow":
    case "inputsSpent":
    case "conflict":
    case "dust":
      return {
        key: kept?.sender.network === "zcash" ? ZCASH_BROADCAST_FAILURE_KEY[reason] : SUBMIT_FAILED,
      };
    default: {
      const hasTooLittle = classifyEvmError(cause ?? detail) === "insufficientFunds";
      return { key: hasTooLittle ? TOO_LITTLE : SUBMIT_FAILED };
    }
  }
}

/** Never says that the order couldn't be created, since it already exists. */
function textOf(error: unknown, kept?: KeptTransfer): KeyedText {
  if (error instanceof ThorchainDepositError) return error.said ?? { key: REASONS[error.reason] };
  if (error instanceof PreviousTransferPendingError || error instanceof TransferNotSavedError) {
    return { key: error.messageKey };
  }
  if (error instanceof BroadcastError) return broadcastErrorText(error, kept);
  if (isChunkLoadError(error)) return { key: "common:networkUnstable" };
  const code = thorchainErrorCode(error);
  if (code === "quote_changed") return { key: "trade:form.errors.quoteChangedCancel" };
  if (!code && classifyEvmError(error) === "insufficientFunds") return { key: TOO_LITTLE };
  return { key: knownThorchainErrorKey(code) ?? FEE_UNKNOWN };
}

/** `kept` is the rejected transfer. */
export const thorchainActionErrorI18nKey = (error: unknown, kept?: KeptTransfer): TextKey =>
  textOf(error, kept).key;

/** The values for the message, except the coin's symbol. */
export const thorchainActionErrorParams = (
  error: unknown,
  kept?: KeptTransfer,
): TextValues | undefined => textOf(error, kept).values;

/** `coin` is the coin's symbol. */
export const depositFailureText = (
  error: unknown,
  coin: string,
  kept?: KeptTransfer,
): KeyedText => ({
  key: thorchainActionErrorI18nKey(error, kept),
  values: { ...thorchainActionErrorParams(error, kept), token: coin },
});

/** For the log. */
export function describeThorchainActionError(error: unknown): string {
  if (error instanceof ThorchainDepositError) return error.reason;
  if (error instanceof BroadcastError) {
    return [error.reason, error.detail, error.message].filter(Boolean).join(" | ");
  }
  return error instanceof Error ? `${error.name}: ${error.message}` : String(error);
}
