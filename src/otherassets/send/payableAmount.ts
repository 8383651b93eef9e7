// What a transfer may take, and what it leaves. The form and the summary ask the same. Amounts in base units.

const clampToZero = (units: bigint): bigint => (units > 0n ? units : 0n);

type Payment = {
  isNative: boolean;
  isGasless: boolean;
  amount: bigint;
  balance: bigint;
  nativeBalance: bigint;
  /** Of a gasless transfer in the token, else in the coin; missing while it is unknown. */
  fee: bigint | undefined;
  /** Where less than the whole fee suffices. */
  minFee?: bigint;
};

export function payableAmount(payment: Payment) {
  const { isNative, isGasless, amount, balance, nativeBalance, fee, minFee = fee } = payment;
  const paysFromBalance = isNative || isGasless;
  const isFeeUnknown = paysFromBalance && fee === undefined;
  const kept = paysFromBalance ? (fee ?? 0n) : 0n;
  const most = clampToZero(balance - kept);
  return {
    /** The coin that pays the fee doesn't suffice for it. */
    isGasShort: !isGasless && !!minFee && nativeBalance < minFee + (isNative ? amount : 0n),
    /** Nothing as long as nobody knows what the fee takes of it. */
    most: isFeeUnknown ? 0n : most,
    isTooMuch: amount > 0n && amount > balance - (paysFromBalance ? (minFee ?? 0n) : 0n),
    remaining: isFeeUnknown ? undefined : clampToZero(balance - kept - amount),
  };
}
