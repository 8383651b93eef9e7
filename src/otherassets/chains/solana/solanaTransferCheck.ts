// Solana keeps no account with less than the rent-exempt minimum: whoever is left with less, or is paid less at first,
// makes the transfer fail.
export type SolanaTransferCheck =
  | "ok"
  | "insufficientBalance"
  | "senderBelowRent"
  | "recipientBelowRent";

type Planned = {
  senderBalance: bigint;
  amount: bigint;
  fee: bigint;
  rentExemptMinimum: bigint;
  /** Unknown when left out. */
  recipientBalance?: bigint;
  isSelfTransfer: boolean;
};

export function checkSolanaTransfer({
  senderBalance,
  amount,
  fee,
  rentExemptMinimum,
  recipientBalance,
  isSelfTransfer,
}: Planned): SolanaTransferCheck {
  if (amount <= 0n || fee < 0n || amount + fee > senderBalance) return "insufficientBalance";
  const isTooLittle = (balance: bigint) => balance !== 0n && balance < rentExemptMinimum;
  const afterFee = senderBalance - fee;
  const left = isSelfTransfer ? afterFee : afterFee - amount;
  // The chain takes the fee first, and looks at what remains before it moves the amount.
  if (isTooLittle(afterFee) || isTooLittle(left)) return "senderBelowRent";
  if (isSelfTransfer || recipientBalance === undefined) return "ok";
  return recipientBalance + amount < rentExemptMinimum ? "recipientBelowRent" : "ok";
}
