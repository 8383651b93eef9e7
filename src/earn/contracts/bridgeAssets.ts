// The assets that the bridge can convert.
import type { NetworkMode } from "@/base/config/networkModes";
import { type ContractAddress, getSwapContractAddresses } from "./addresses";
import { MIN_BRIDGE_AMOUNT_KELV } from "./terms";

export type BridgeAsset = {
  id: string;
  label: string;
  sourceSymbol: string;
  targetSymbol: string;
  sourceChain: string;
  targetChain: string;
  /** In whole coins. */
  minAmount: string;
  decimals: number;
  /** Undefined if the network has none. */
  targetContractAddress?: ContractAddress;
  /** "live" if the asset is available. */
  status: string;
};

export const getBridgeAssets = (networkMode: NetworkMode): [BridgeAsset, ...BridgeAsset[]] => [
  {
    id: "kelv",
    label: "KELV → WKELV",
    sourceSymbol: "KELV",
    targetSymbol: "WKELV",
    sourceChain: "Norvane",
    targetChain: "Vexa",
    minAmount: MIN_BRIDGE_AMOUNT_KELV,
    decimals: 18,
    targetContractAddress: getSwapContractAddresses(networkMode).WKELV,
    status: "live",
  },
];

export const getLiveBridgeAssets = (networkMode: NetworkMode): BridgeAsset[] =>
  getBridgeAssets(networkMode).filter(({ status }) => status === "live");

/** Falls back to the first asset if none has this ID. */
export function getBridgeAsset(id: string | undefined, networkMode: NetworkMode): BridgeAsset {
  const all = getBridgeAssets(networkMode);
  return all.find((asset) => asset.id === id) ?? all[0];
}
