// The rules of a swap against a coin of another chain: what can be paid in beside the network's fee, and why not.
import { unsignedAmount } from "@/base/amounts/unsignedAmount";
import type { SelectionFailure } from "@/otherassets/chains/coinSelection";
import { checkSolanaTransfer } from "@/otherassets/chains/solana/solanaTransferCheck";
import type { ThorchainCounterAsset, ThorchainQuote } from "@/swap/thorchain/relay/thorchainClient";
import {
  getThorchainCoinMeta,
  isThorchainAssetVisible,
  type ThorchainAdapter,
} from "@/swap/thorchain/relay/thorchainCoins";
import type { GasError, ThorchainPairOption } from "./swapFormState";

/** Symbols that the remote configuration lets the user trade. */
export const swapToviAllowlist = (symbols: readonly string[] | undefined): ReadonlySet<string> =>
  new Set(symbols?.map((symbol) => symbol.trim().toUpperCase()).filter(Boolean));

/** `addressOn`: the user's own on that chain. */
export const thorchainPairOptions = (
  assets: readonly ThorchainCounterAsset[] | undefined,
  allowed: ReadonlySet<string>,
  addressOn: (chain: string) => string,
): ThorchainPairOption[] =>
  (assets ?? [])
    .filter(
      (asset) =>
        allowed.has(asset.symbol.trim().toUpperCase()) &&
        isThorchainAssetVisible(asset, addressOn(asset.chain) !== ""),
    )
    .map(({ chain, symbol, decimals, available, reason }) => ({
      source: "thorchain",
      chain,
      token: symbol.toLowerCase(),
      decimals,
      address: addressOn(chain),
      available,
      reason,
    }));

/** What is known of the network fee of the coin's deposit; amounts in the coin's base units. */
export type DepositFee = {
  fee?: bigint;
  /** Bitcoin and Zcash: it depends on the amount, and on the coins that the wallet holds. */
  maxAmount?: bigint;
  holdback?: bigint;
  reason?: SelectionFailure;
  /** Solana keeps no wallet with less. */
  rentExemptMinimum?: bigint;
  hasFailed?: boolean;
};

const isUtxoAdapter = (adapter: ThorchainAdapter | undefined) =>
  adapter === "utxo" || adapter === "zcash";

export const adapterOf = (pair: ThorchainPairOption | undefined): ThorchainAdapter | undefined =>
  getThorchainCoinMeta(pair?.chain)?.adapter;

/** Nothing where it isn't certain. */
export const shownDepositFee = (
  adapter: ThorchainAdapter | undefined,
  { fee, maxAmount, hasFailed }: DepositFee,
): bigint | undefined =>
  isUtxoAdapter(adapter) && (hasFailed || maxAmount === undefined) ? undefined : fee;

/** What has to stay in the wallet for the network fee. */
export function depositReserve(
  adapter: ThorchainAdapter | undefined,
  deposit: DepositFee,
  quote: ThorchainQuote | undefined,
): bigint | undefined {
  const fee = shownDepositFee(adapter, deposit);
  if (isUtxoAdapter(adapter)) {
    if (deposit.hasFailed || deposit.reason === "feeRateTooHigh") return undefined;
    return deposit.reason ? (deposit.holdback ?? fee) : fee;
  }
  const quoted = adapter === "evm" ? unsignedAmount(quote?.gas_reserve) : undefined;
  return quoted !== undefined && (fee === undefined || quoted > fee) ? quoted : fee;
}

/** The most that can be paid in. */
export function maxDeposit(
  adapter: ThorchainAdapter | undefined,
  balance: bigint | undefined,
  { maxAmount }: DepositFee,
  reserve: bigint | undefined,
): bigint | undefined {
  if (balance === undefined) return undefined;
  if (isUtxoAdapter(adapter) && maxAmount !== undefined) return maxAmount;
  if (reserve === undefined) return balance;
  return balance > reserve ? balance - reserve : 0n;
}

const BY_REASON: Partial<Record<SelectionFailure, GasError>> = {
  uneconomicalOnly: "uneconomical",
  awaitingConfirmation: "awaitingConfirmation",
  tooManyInputs: "tooManyInputs",
  amountBelowDust: "belowDust",
  feeRateTooHigh: "feeRateTooHigh",
};

/** Of these the stored balance is the reason. */
export const isBalanceError = (error: GasError | undefined): boolean =>
  error === "nativeGas" || error === "senderBelowRent";

/** Why the coin can't be paid in. */
export function depositError({
  deposit,
  amount,
  balance,
  reserve,
  isQuoted,
}: {
  deposit: DepositFee;
  amount: bigint | undefined;
  balance: bigint | undefined;
  reserve: bigint | undefined;
  /** There is a quote, and none on its way. */
  isQuoted: boolean;
}): GasError | undefined {
  if (amount === undefined) return undefined;
  const { fee, reason, rentExemptMinimum, hasFailed } = deposit;
  const byReason = reason && BY_REASON[reason];
  if (byReason) return byReason;
  if (hasFailed) return "feeUnavailable";
  if (balance === undefined) return undefined;
  if (fee !== undefined && rentExemptMinimum !== undefined) {
    const planned = { senderBalance: balance, amount, fee, rentExemptMinimum };
    const check = checkSolanaTransfer({ ...planned, isSelfTransfer: false });
    if (check === "senderBelowRent") return check;
  }
  const isShort = reserve !== undefined && balance - amount < reserve;
  return isShort && isQuoted ? "nativeGas" : undefined;
}
