import type { KeyedText } from "@/i18n/keys";
import type { CoinSelectionResult, UtxoSummary } from "../chains/coinSelection";
import type { TransferMaximum } from "./plannedTransfer";

type Selection = Extract<CoinSelectionResult, { ok: true }>;

/**
 * What "Max" fills in on Bitcoin and Zcash, with notes about what it leaves out. `pendingText` makes the note about
 * unconfirmed funds.
 */
export function utxoMaximum(
  { pending, uneconomicalCount }: UtxoSummary,
  { amount, inputs, cappedByMaxInputs }: Selection,
  pendingText: (amount: bigint) => KeyedText,
): TransferMaximum {
  const notes: KeyedText[] = [];
  if (pending > 0n) notes.push(pendingText(pending));
  if (uneconomicalCount > 0) {
    const values = { count: uneconomicalCount };
    notes.push({ key: "otherAssets:send.bitcoinMaxExcludesSmall", values });
  }
  if (cappedByMaxInputs) {
    const values = { count: inputs.length };
    notes.push({ key: "otherAssets:send.bitcoinMaxCapped", values });
  }
  return { amount, notes };
}
