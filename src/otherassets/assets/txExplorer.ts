import { ENV_CONFIG } from "@/base/config/env";
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";

type Explorer = { base: string; txPath: (hash: string) => string };

const tx = (hash: string) => `/tx/${hash}`;
const tronTx = (hash: string) => `/#/transaction/${hash}`;

/** Each network's public block explorers. Some have mainnet and testnet on the same site, with different paths. */
export const OTHER_ASSETS_TX_EXPLORERS: Record<
  OtherAssetsNetwork,
  { mainnet: Explorer; testnet: Explorer }
> = {
  ethereum: {
    mainnet: { base: ENV_CONFIG.ETHEREUM_EXPLORER_URL_MAINNET, txPath: tx },
    testnet: { base: ENV_CONFIG.ETHEREUM_EXPLORER_URL_TESTNET, txPath: tx },
  },
  "bnb-smart-chain": {
    mainnet: { base: ENV_CONFIG.BSC_EXPLORER_URL_MAINNET, txPath: tx },
    testnet: { base: ENV_CONFIG.BSC_EXPLORER_URL_TESTNET, txPath: tx },
  },
  tron: {
    mainnet: { base: ENV_CONFIG.TRON_EXPLORER_URL_MAINNET, txPath: tronTx },
    testnet: { base: ENV_CONFIG.TRON_EXPLORER_URL_TESTNET, txPath: tronTx },
  },
  solana: {
    mainnet: { base: ENV_CONFIG.SOLANA_EXPLORER_URL_MAINNET, txPath: tx },
    testnet: {
      base: ENV_CONFIG.SOLANA_EXPLORER_URL_TESTNET,
      txPath: (hash) => `/tx/${hash}?cluster=devnet`,
    },
  },
  bitcoin: {
    mainnet: { base: ENV_CONFIG.BITCOIN_EXPLORER_URL_MAINNET, txPath: tx },
    testnet: {
      base: ENV_CONFIG.BITCOIN_EXPLORER_URL_TESTNET,
      txPath: (hash) => `/signet/tx/${hash}`,
    },
  },
  zcash: {
    mainnet: {
      base: ENV_CONFIG.ZCASH_EXPLORER_URL_MAINNET,
      txPath: (hash) => `/transactions/${hash}`,
    },
    testnet: {
      base: ENV_CONFIG.ZCASH_EXPLORER_URL_TESTNET,
      txPath: (hash) => `/tx/ZECTEST/${hash}`,
    },
  },
};

/**
 * A transaction's page in the public block explorer. Undefined without a hash, or for a network that isn't listed
 * above.
 */
export function getOtherAssetsTxExplorerUrl(
  networkMode: NetworkMode,
  network: string,
  hash: string | undefined,
): string | undefined {
  if (!hash || !Object.hasOwn(OTHER_ASSETS_TX_EXPLORERS, network)) return undefined;
  const isMain = networkMode === DEFAULT_NETWORK_MODE.MAIN_NET;
  const explorers = OTHER_ASSETS_TX_EXPLORERS[network as OtherAssetsNetwork];
  const { base, txPath } = explorers[isMain ? "mainnet" : "testnet"];
  return base + txPath(hash);
}
