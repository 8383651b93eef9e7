import type { OtherAssetsAsset } from "@/base/config/otherAssets";
import type { KeyedText } from "@/i18n/keys";
import { fromBaseUnits } from "../assets/units";

/** Amounts in base units. */
type Payment = {
  asset: OtherAssetsAsset;
  nativeSymbol: string;
  decimals: number;
  amount: bigint;
  balance: bigint;
  nativeBalance: bigint;
  /** In the network's coin. 0 for a gasless transfer. */
  coinFee: bigint;
  /** In the token. 0 if the fee is paid in the coin. */
  tokenFee: bigint;
  isGasless: boolean;
  /** The smallest amount that the relay accepts. */
  minimum?: bigint;
};

/** Why the account can't pay for a transfer. Shared by the form and the summary. */
export function balanceProblem(payment: Payment): (KeyedText & { isSticky?: true }) | undefined {
  const { asset, nativeSymbol, decimals, amount, balance, isGasless, minimum = 0n } = payment;
  if (isGasless && amount < minimum) {
    const values = { minAmount: fromBaseUnits(minimum, decimals), asset: asset.symbol };
    return { key: "otherAssets:send.minTransactionAmount", values };
  }
  const isNative = asset.standard === "";
  const short = (symbol: string): KeyedText => ({
    key: "otherAssets:send.insufficientTokenBalance",
    values: { asset: symbol },
  });
  if (payment.nativeBalance < payment.coinFee + (isNative ? amount : 0n)) {
    return short(nativeSymbol);
  }
  if (balance >= payment.tokenFee + (isNative ? 0n : amount)) return undefined;
  return isGasless
    ? { key: "common:amountPlusGasExceedsBalance", isSticky: true }
    : short(asset.symbol);
}
