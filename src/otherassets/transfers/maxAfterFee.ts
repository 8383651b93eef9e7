const MAX_PASSES = 3;

/** The largest amount that leaves room for its own fee, where the fee depends on the amount. In base units. */
export async function calculateMaxAmountAfterFee(
  balance: bigint,
  estimateFee: (amount: bigint) => Promise<bigint>,
): Promise<{ amount: bigint; fee: bigint }> {
  let amount = balance;
  let fee = 0n;
  for (let pass = 1; ; pass += 1) {
    const nextFee = await estimateFee(amount);
    const next = balance > nextFee ? balance - nextFee : 0n;
    const isSettled = next === 0n || (next === amount && nextFee === fee);
    if (isSettled || pass === MAX_PASSES) return { amount: next, fee: nextFee };
    amount = next;
    fee = nextFee;
  }
}
