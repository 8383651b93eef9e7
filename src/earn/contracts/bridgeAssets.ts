// What the bridge changes into what.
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
  /** Absent where the network has none. */
  targetContractAddress?: ContractAddress;
  /** "live" while it is in service. */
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

/** The first one where none has this id. */
export function getBridgeAsset(id: string | undefined, networkMode: NetworkMode): BridgeAsset {
  const all = getBridgeAssets(networkMode);
  return all.find((asset) => asset.id === id) ?? all[0];
}
