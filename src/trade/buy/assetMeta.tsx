import type { ReactElement } from "react";
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/base/config/networkModes";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import type { BuyAsset, BuyAssetInfo } from "./purchaseOptions";

export const isKELV = ({ id }: Pick<BuyAssetInfo, "id">): boolean => id === "KELV";
export const isDORU = ({ id }: Pick<BuyAssetInfo, "id">): boolean => id === "DORU";
export const isNVT = (asset: Pick<BuyAssetInfo, "id">): boolean => !isKELV(asset) && !isDORU(asset);

/** The prefix of the asset's price tier codes or, for a token, the code of its first tier. */
export const assetCurrencyCodePrefix = (asset: BuyAsset): string =>
  isKELV(asset) ? "AS" : isDORU(asset) ? "VD8" : (asset.buyOptions[0]?.tiers[0]?.code ?? asset.id);

export const assetQueryKeyPrefix = (asset: Pick<BuyAssetInfo, "id">): string =>
  isNVT(asset) ? `NVT_${asset.id}` : asset.id;

export type AssetMeta = {
  /** Whether the asset is sent to the account's address on the main chain or on the layer-2 chain. */
  recipientType: "kelv" | "vexa";
  /** Whether the name service must know the address before the buy service can send the asset there. */
  needsAddressRegistration: boolean;
  supportsAirdrop: boolean;
  iconElement: ReactElement;
  displaySymbol: string;
};

export const BuyAssetIcon = ({ asset, size = 32 }: { asset: BuyAssetInfo; size?: number }) =>
  isNVT(asset) ? (
    <TokenIcon nvtIdentifier={asset.id} symbol={asset.symbol} size={size} />
  ) : (
    <TokenIcon symbol={asset.id} size={size} />
  );

export function assetMeta(asset: BuyAssetInfo, networkMode: NetworkMode): AssetMeta {
  const isTestNet = networkMode.includes(DEFAULT_NETWORK_MODE.TEST_NET_2);
  return {
    recipientType: isDORU(asset) ? "vexa" : "kelv",
    needsAddressRegistration: isKELV(asset),
    supportsAirdrop: isKELV(asset),
    iconElement: <BuyAssetIcon asset={asset} />,
    displaySymbol: isNVT(asset) ? asset.symbol : isDORU(asset) && isTestNet ? "DORUs" : asset.id,
  };
}
