// How each chain checks, signs, and quotes a deposit of its coin. A chain's code is loaded when it's first needed.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { KeyedText } from "@/i18n/keys";
import type { SelectionFailure } from "@/otherassets/chains/coinSelection";
import type { SignedTransfer } from "@/otherassets/kept/keptTransfer";
import type { SigningTerms } from "@/otherassets/kept/runTransfer";
import { getThorchainCoinMeta, type ThorchainAdapter } from "../relay/thorchainCoins";
import type { ThorchainCustomerDeposit } from "../relay/thorchainClient";
import type { CheckedDeposit, DepositRules } from "./checkDeposit";
import { ThorchainDepositError } from "./depositFailure";

type DepositQuoteRequest = {
  networkMode: NetworkMode;
  network: OtherAssetsNetwork;
  /** The payer's address. Not used on EVM chains. */
  address: string;
  /** In base units. Only used on Bitcoin and Zcash. */
  amount?: bigint;
};

/** Amounts are in base units. */
export type ThorchainMinerFeeQuote = {
  /**
   * Bitcoin and Zcash: whether the given amount can be deposited, or if none was given, whether any can. Always true on
   * other chains.
   */
  ok: boolean;
  fee: bigint;
  /** Bitcoin and Zcash: the largest possible deposit, or 0 if none is possible. */
  maxAmount?: bigint;
  /** Why `ok` is false. */
  reason?: SelectionFailure;
  /** The fee of the largest possible deposit. Set if the given amount can't be deposited, but another one can. */
  holdback?: bigint;
};

type DepositSigning = {
  networkMode: NetworkMode;
  network: OtherAssetsNetwork;
  wallet: { address: string; privateKey: string };
  deposit: CheckedDeposit;
  payload: ThorchainCustomerDeposit;
  terms: SigningTerms;
  /** The network fee that the user confirmed, in base units. */
  shownFee?: bigint;
};

export type DepositAdapter = {
  rules: DepositRules;
  sign(signing: DepositSigning): Promise<SignedTransfer>;
  /** Estimates a deposit's fee before the relay has sent its instructions. Rejects if the fee can't be determined. */
  quote(request: DepositQuoteRequest): Promise<ThorchainMinerFeeQuote>;
  /** The message for the user that explains a quote's `reason`. */
  reasonText?(reason: SelectionFailure): KeyedText;
};

const ADAPTERS: Record<ThorchainAdapter, () => Promise<DepositAdapter>> = {
  evm: async () => (await import("./adapters/evmDeposit")).evmDeposit,
  utxo: async () => (await import("./adapters/bitcoinDeposit")).bitcoinDeposit,
  solana: async () => (await import("./adapters/solanaDeposit")).solanaDeposit,
  tron: async () => (await import("./adapters/tronDeposit")).tronDeposit,
  zcash: async () => (await import("./adapters/zcashDeposit")).zcashDeposit,
};

export async function depositAdapterOf(
  coinChain: string,
): Promise<{ adapter: DepositAdapter; network: OtherAssetsNetwork }> {
  const coin = getThorchainCoinMeta(coinChain);
  if (!coin) throw new ThorchainDepositError("unsupported_chain");
  return { adapter: await ADAPTERS[coin.adapter](), network: coin.walletNetwork };
}

/** `coinChain` is the relay's name for the chain. */
export async function quoteThorchainDeposit(
  coinChain: string,
  request: Omit<DepositQuoteRequest, "network">,
): Promise<ThorchainMinerFeeQuote & { problem?: KeyedText }> {
  const { adapter, network } = await depositAdapterOf(coinChain);
  const quote = await adapter.quote({ ...request, network });
  return { ...quote, problem: quote.reason && adapter.reasonText?.(quote.reason) };
}

/** Turns any error into a `ThorchainDepositError` with this reason, unless it already is one. */
export const rethrowAs =
  (reason: ThorchainDepositError["reason"]) =>
  (error: unknown): never => {
    if (error instanceof ThorchainDepositError) throw error;
    console.warn(`[thorchain] ${reason}:`, error);
    throw new ThorchainDepositError(reason);
  };
