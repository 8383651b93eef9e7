// What one chain does for a deposit of its coin. The code of a chain comes with its first order.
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
  /** Whoever pays; EVM chains don't ask. */
  address: string;
  /** In base units, where the fee depends on it. */
  amount?: bigint;
};

/** All in base units. */
export type ThorchainMinerFeeQuote = {
  /** That amount, or without one some amount, can be deposited now. */
  ok: boolean;
  fee: bigint;
  /** Bitcoin and Zcash: the most that can be deposited, 0 when nothing can. */
  maxAmount?: bigint;
  /** Why it can't be deposited. */
  reason?: SelectionFailure;
  /** The fee of the largest deposit, where that amount is too much. */
  holdback?: bigint;
};

type DepositSigning = {
  networkMode: NetworkMode;
  network: OtherAssetsNetwork;
  wallet: { address: string; privateKey: string };
  deposit: CheckedDeposit;
  payload: ThorchainCustomerDeposit;
  terms: SigningTerms;
  /** In base units, as the user has confirmed it. */
  shownFee?: bigint;
};

export type DepositAdapter = {
  rules: DepositRules;
  sign(signing: DepositSigning): Promise<SignedTransfer>;
  /** What a deposit will cost, before there is an instruction. Rejects when nobody can tell. */
  quote(request: DepositQuoteRequest): Promise<ThorchainMinerFeeQuote>;
  /** What the user reads of a quote's reason. */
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

/** `coinChain`: as the relay names it. */
export async function quoteThorchainDeposit(
  coinChain: string,
  request: Omit<DepositQuoteRequest, "network">,
): Promise<ThorchainMinerFeeQuote & { problem?: KeyedText }> {
  const { adapter, network } = await depositAdapterOf(coinChain);
  const quote = await adapter.quote({ ...request, network });
  return { ...quote, problem: quote.reason && adapter.reasonText?.(quote.reason) };
}

/** For what a chain doesn't tell, and what it can't sign. Our own words pass. */
export const rethrowAs =
  (reason: ThorchainDepositError["reason"]) =>
  (error: unknown): never => {
    if (error instanceof ThorchainDepositError) throw error;
    console.warn(`[thorchain] ${reason}:`, error);
    throw new ThorchainDepositError(reason);
  };
