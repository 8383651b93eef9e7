// The code of a chain comes when its first transfer does.
import { SUPPORTED_OTHER_ASSETS_NETWORK } from "@/base/config/otherAssets";
import type { ChainSide } from "../keptTransfer";

const { ETHEREUM, BSC, TRON, SOLANA, BITCOIN, ZCASH } = SUPPORTED_OTHER_ASSETS_NETWORK;

const evm = async () => (await import("./evmSide")).evmSide;

const SIDES: Partial<Record<string, () => Promise<ChainSide>>> = {
  [ETHEREUM]: evm,
  [BSC]: evm,
  [TRON]: async () => (await import("./tronSide")).tronSide,
  [SOLANA]: async () => (await import("./solanaSide")).solanaSide,
  [BITCOIN]: async () => (await import("./bitcoinSide")).bitcoinSide,
  [ZCASH]: async () => (await import("./zcashSide")).zcashSide,
};

export async function chainSideOf(network: string): Promise<ChainSide> {
  const load = SIDES[network];
  // Vexa is reached through a client that the layer-2 wallet hands in.
  if (!load) throw new Error("UNSUPPORTED_CHAIN");
  return load();
}
