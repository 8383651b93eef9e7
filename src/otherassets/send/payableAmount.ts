// How much a transfer can send, and how much it leaves. Shared by the form and the summary. Amounts are in base units.

const clampToZero = (units: bigint): bigint => (units > 0n ? units : 0n);

type Payment = {
  isNative: boolean;
  isGasless: boolean;
  amount: bigint;
  balance: bigint;
  nativeBalance: bigint;
  /** In the token for a gasless transfer, otherwise in the coin. Undefined while it's unknown. */
  fee: bigint | undefined;
  /** Set if less than `fee` is enough. */
  minFee?: bigint;
};

export function payableAmount(payment: Payment) {
  const { isNative, isGasless, amount, balance, nativeBalance, fee, minFee = fee } = payment;
  const paysFromBalance = isNative || isGasless;
  const isFeeUnknown = paysFromBalance && fee === undefined;
  const kept = paysFromBalance ? (fee ?? 0n) : 0n;
  const most = clampToZero(balance - kept);
  return {
    /** The coin's balance doesn't cover the fee, or the fee plus the amount if the coin itself is sent. */
    isGasShort: !isGasless && !!minFee && nativeBalance < minFee + (isNative ? amount : 0n),
    /** 0 until it's known how much the fee takes from the balance. */
    most: isFeeUnknown ? 0n : most,
    isTooMuch: amount > 0n && amount > balance - (paysFromBalance ? (minFee ?? 0n) : 0n),
    remaining: isFeeUnknown ? undefined : clampToZero(balance - kept - amount),
  };
}
