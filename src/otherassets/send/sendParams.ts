import type { OtherAssetsNetwork } from "@/base/config/otherAssets";

/** What the send form can be opened with. */
export type OtherAssetsSendParams = {
  /** As in `SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS`. */
  defaultAssetSymbol?: string;
  defaultNetwork?: OtherAssetsNetwork;
  defaultAddress?: string;
  /** In whole coins or tokens. */
  defaultAmount?: string;
  /** The order that this transfer pays. */
  buyOrderId?: string;
};
