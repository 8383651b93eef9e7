// A Solana account must hold at least the rent-exempt minimum, or nothing. A transfer that would leave the sender or
// the recipient with less fails.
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
  /** Absent if unknown. */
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
  // The chain deducts the fee first, and checks what remains before it moves the amount.
  if (isTooLittle(afterFee) || isTooLittle(left)) return "senderBelowRent";
  if (isSelfTransfer || recipientBalance === undefined) return "ok";
  return recipientBalance + amount < rentExemptMinimum ? "recipientBelowRent" : "ok";
}
