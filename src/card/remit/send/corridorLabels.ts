/*
 * Builds the texts that name corridors and payees. Values are trimmed first, so blank ones count
 * as missing.
 */
import type {
  BrelRemitBeneficiaryRecord,
  BrelRemitCorridorRecord,
  BrelRemitPayoutRecord,
} from "../../client/remitCalls";

export const corridorLabel = ({
  payout_currency: currency,
}: Pick<BrelRemitPayoutRecord, "payout_currency">): string => currency?.trim() ?? "";

/** Names the payout method only if several corridors have the same currency. */
export function corridorOptionLabel(
  corridor: BrelRemitCorridorRecord,
  all: readonly BrelRemitCorridorRecord[],
): string {
  const currency = corridorLabel(corridor);
  const method = corridor.payout_method?.trim();
  // The list includes the corridor itself, hence more than 1. " PHP " and "PHP" count as the same
  // currency.
  const hasOthers = all.filter((other) => corridorLabel(other) === currency).length > 1;
  return hasOthers && method ? `${currency} · ${method}` : currency;
}

/** "Mum · ····1234" */
export function beneficiaryLabel(
  { label, account_last4: digits }: BrelRemitBeneficiaryRecord,
  unnamed: string,
): string {
  // A blank label must fall back too, so this uses || instead of ??.
  const name = label?.trim() || unnamed;
  return digits?.trim() ? `${name} · ····${digits.trim()}` : name;
}
