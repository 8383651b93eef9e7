// The code of a network comes when somebody asks for it.
import { type OtherAssetsNetwork, SUPPORTED_OTHER_ASSETS_NETWORK } from "@/base/config/otherAssets";
import type { NetworkTransfers } from "./plannedTransfer";

const { ETHEREUM, BSC, TRON, SOLANA, BITCOIN, ZCASH } = SUPPORTED_OTHER_ASSETS_NETWORK;

const evm = async () => (await import("./evmNetworkTransfers")).evmNetworkTransfers;

const NETWORKS: Record<OtherAssetsNetwork, () => Promise<NetworkTransfers>> = {
  [ETHEREUM]: evm,
  [BSC]: evm,
  [TRON]: async () => (await import("./tronNetworkTransfers")).tronNetworkTransfers,
  [SOLANA]: async () => (await import("./solanaNetworkTransfers")).solanaNetworkTransfers,
  [BITCOIN]: async () => (await import("./bitcoinNetworkTransfers")).bitcoinNetworkTransfers,
  [ZCASH]: async () => (await import("./zcashNetworkTransfers")).zcashNetworkTransfers,
};

export const networkTransfersOf = (network: OtherAssetsNetwork): Promise<NetworkTransfers> =>
  NETWORKS[network]();
