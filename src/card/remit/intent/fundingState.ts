import type { BrelFundingRecord } from "../../client/useBrelCardStore";
import { fundingRow, isKnownToLack, type TokenHistory } from "../../funding/fundingState";
import type { RemitFundingState } from "./intentPhase";

/**
 * Where the deposit is. "Nowhere" is said only when the payer's own history tells so, after the time in which it would
 * have shown: a history that fails, or another account's, is no reason to ask for the money again.
 */
export function remitFundingState(
  record: BrelFundingRecord,
  history: TokenHistory,
  isPayerCurrent: boolean,
): RemitFundingState | undefined {
  const row = fundingRow(record, history.rows);
  if (row) return (row.blockHeight ?? 0) < 0 ? "pending" : "confirmed";
  return isPayerCurrent && isKnownToLack(record, history) ? undefined : "pending";
}
