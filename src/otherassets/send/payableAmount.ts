// What a transfer may take, and what it leaves. The form and the summary ask the same. Amounts in base units.

const atLeastNothing = (units: bigint): bigint => (units > 0n ? units : 0n);

type Payment = {
  isNative: boolean;
  isGasless: boolean;
  amount: bigint;
  balance: bigint;
  nativeBalance: bigint;
  /** Of a gasless transfer in the token, else in the coin; missing while it is unknown. */
  fee: bigint | undefined;
  /** Where less than the whole fee suffices. */
  leastFee?: bigint;
};

export function payableAmount(payment: Payment) {
  const { isNative, isGasless, amount, balance, nativeBalance, fee, leastFee = fee } = payment;
  const paysFromBalance = isNative || isGasless;
  const isOpen = paysFromBalance && fee === undefined;
  const kept = paysFromBalance ? (fee ?? 0n) : 0n;
  const most = atLeastNothing(balance - kept);
  return {
    /** The coin that pays the fee doesn't suffice for it. */
    isGasShort: !isGasless && !!leastFee && nativeBalance < leastFee + (isNative ? amount : 0n),
    /** Nothing as long as nobody knows what the fee takes of it. */
    most: isOpen ? 0n : most,
    isTooMuch: amount > 0n && amount > balance - (paysFromBalance ? (leastFee ?? 0n) : 0n),
    remaining: isOpen ? undefined : atLeastNothing(balance - kept - amount),
  };
}
