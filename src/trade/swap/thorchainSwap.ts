// The rules for swaps against coins of other chains: how much can be deposited once the network fee is set aside, and
// why a deposit isn't possible.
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

/** The symbols that the configuration allows the user to trade. */
export const swapToviAllowlist = (symbols: readonly string[] | undefined): ReadonlySet<string> =>
  new Set(symbols?.map((symbol) => symbol.trim().toUpperCase()).filter(Boolean));

/** `addressOn` returns the user's own address on a chain, or an empty string. */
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

/** What's known about the network fee of the coin's deposit. Amounts are in the coin's base units. */
export type DepositFee = {
  fee?: bigint;
  /** These three are only for Bitcoin and Zcash, where the fee depends on the amount and on the wallet's UTXOs. */
  maxAmount?: bigint;
  holdback?: bigint;
  reason?: SelectionFailure;
  /** On Solana, a wallet must keep at least this much, unless it's emptied completely. */
  rentExemptMinimum?: bigint;
  hasFailed?: boolean;
};

const isUtxoAdapter = (adapter: ThorchainAdapter | undefined) =>
  adapter === "utxo" || adapter === "zcash";

export const adapterOf = (pair: ThorchainPairOption | undefined): ThorchainAdapter | undefined =>
  getThorchainCoinMeta(pair?.chain)?.adapter;

/** Undefined if the fee isn't certain. */
export const shownDepositFee = (
  adapter: ThorchainAdapter | undefined,
  { fee, maxAmount, hasFailed }: DepositFee,
): bigint | undefined =>
  isUtxoAdapter(adapter) && (hasFailed || maxAmount === undefined) ? undefined : fee;

/** How much must stay in the wallet for the network fee. */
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

/** The most that can be deposited. */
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

/** Whether the error is based on the stored balance, which may be outdated. */
export const isBalanceError = (error: GasError | undefined): boolean =>
  error === "nativeGas" || error === "senderBelowRent";

/** Why the coin can't be deposited. */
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
  /** The last quote didn't fail, and no new one is being loaded. */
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
