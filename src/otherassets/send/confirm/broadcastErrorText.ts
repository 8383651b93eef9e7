// What the user reads if a transfer has failed, or if its outcome is unknown.
import { SOLANA_DECIMALS } from "@/base/addresses/solanaAddress";
import { type EvmNetwork, isEvmNetwork, type OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { TextKey } from "@/i18n/keys";
import { fromBaseUnits } from "../../assets/units";
import { BITCOIN_BROADCAST_FAILURE_KEY } from "../../chains/bitcoin/bitcoinFailureKeys";
import { classifyEvmError, EVM_ERROR_KEY } from "../../chains/evm/evmErrors";
import type { BroadcastError } from "../../chains/keptBroadcast";
import { ZCASH_BROADCAST_FAILURE_KEY } from "../../chains/zcash/zcashFailureKeys";
import type { KeptTransfer } from "../../kept/keptTransfer";
import { FAILED, type MessageText } from "./sendResult";

type Reasons = Partial<Record<string, TextKey>>;

const NETWORK_TIMEOUT = "wallet:sendProgress.networkTimeout";
const NONCE_CONFLICT = "wallet:sendProgress.nonceConflictUnconfirmed";
const EVM_REASONS: Reasons = { nonceConflict: NONCE_CONFLICT };
const REASONS: Record<Exclude<OtherAssetsNetwork, EvmNetwork>, Reasons> = {
  tron: { expired: "wallet:sendProgress.tronExpired" },
  solana: {
    expired: "wallet:sendProgress.tronExpired",
    insufficientFunds: "common:amountPlusGasExceedsBalance",
    senderBelowRent: "otherAssets:send.solanaSenderRentMinimum",
    recipientBelowRent: "otherAssets:send.solanaRecipientRentMinimum",
  },
  bitcoin: BITCOIN_BROADCAST_FAILURE_KEY,
  zcash: ZCASH_BROADCAST_FAILURE_KEY,
};

export function broadcastErrorText(error: BroadcastError, kept: KeptTransfer): MessageText {
  const { reason, detail, cause } = error;
  const network = kept.sender.network as OtherAssetsNetwork;
  if (reason === "failedInBlock") return FAILED;
  const isEvm = isEvmNetwork(network);
  if (reason === "rejected" && isEvm) {
    return { key: EVM_ERROR_KEY[classifyEvmError(cause ?? detail)] };
  }
  if (reason === "rejected" && detail) return detail;
  const key = (isEvm ? EVM_REASONS : REASONS[network])[reason];
  const rent = fromBaseUnits(kept.rentExemptMinimum, SOLANA_DECIMALS);
  return key ? { key, values: { amount: rent } } : (detail ?? FAILED);
}

/** These say that a transfer has failed, but not why. */
const TEXTS_WITHOUT_CAUSE: readonly TextKey[] = [FAILED.key, EVM_ERROR_KEY.unknown, NONCE_CONFLICT];

/** Nodes that lag behind also give these reasons, so they may be wrong. */
const UNRELIABLE_REASONS = ["expired", "inputsSpent"];

/**
 * For a transfer that may still go through. A node's error doesn't prove otherwise, so the message mustn't say that the
 * transfer failed.
 */
export function unknownOutcomeText(
  error: BroadcastError | undefined,
  kept: KeptTransfer,
): MessageText {
  const isReliable = error && !UNRELIABLE_REASONS.includes(error.reason);
  const text = isReliable ? broadcastErrorText(error, kept) : undefined;
  const isCause = text && (typeof text === "string" || !TEXTS_WITHOUT_CAUSE.includes(text.key));
  return isCause ? text : { key: NETWORK_TIMEOUT };
}
