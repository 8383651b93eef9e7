// The six coins that the relay swaps through Thorchain, and their vaults: real addresses on the chains, whose own
// ledgers show what arrived. No one has the vaults' keys, so payouts don't come out of the vaults.
import type { Network } from "../mainOrTest";
import type { PricedCoin } from "../priceList";
import type { ServiceContext } from "../service";
import { evmVault } from "./evmVault";
import { utxoVault } from "./utxoVault";
import { solanaVault } from "./solanaVault";
import { tronVault } from "./tronVault";
import type { Vault } from "./vault";

export const COINS = {
  ethereum: { symbol: "ETH", decimals: 18, asset: "ETH.ETH", family: "evm" },
  bsc: { symbol: "BNB", decimals: 18, asset: "BSC.BNB", family: "evm" },
  bitcoin: { symbol: "BTC", decimals: 8, asset: "BTC.BTC", family: "utxo" },
  solana: { symbol: "SOL", decimals: 9, asset: "SOL.SOL", family: "solana" },
  tron: { symbol: "TRX", decimals: 6, asset: "TRON.TRX", family: "tron" },
  zcash: { symbol: "ZEC", decimals: 8, asset: "ZEC.ZEC", family: "utxo" },
} as const satisfies Record<
  string,
  { symbol: PricedCoin; decimals: number; asset: string; family: string }
>;
export type CoinChain = keyof typeof COINS;
export const coinChains = Object.keys(COINS) as [CoinChain, ...CoinChain[]];

export function vaultOf(context: ServiceContext, network: Network, chain: CoinChain): Vault {
  if (chain === "ethereum" || chain === "bsc") return evmVault(context, network, chain);
  if (chain === "bitcoin" || chain === "zcash") return utxoVault(context, network, chain);
  return chain === "solana" ? solanaVault(context, network) : tronVault(context, network);
}
