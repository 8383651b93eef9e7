import type { KeptTransfer } from "../kept/keptTransfer";
import type { OtherAssetsAssetId, OtherAssetsNetwork } from "@/base/config/otherAssets";

/** What the summary of a transfer is opened with, and opened again with after an interruption. */
export type OtherAssetsSendSummaryParams = {
  network: OtherAssetsNetwork;
  assetId: OtherAssetsAssetId;
  assetSymbol: string;
  /** The recipient. */
  address: string;
  /** What he receives, without the fee, in the asset's units. */
  amount: string;
  decimals: number;
  nickname?: string;
  /** The network fee is paid in the token, through a relay. */
  useGasless?: boolean;
  buyOrderId?: string;
  /** Only of a transfer through the transfer relay. */
  transferGaslessPath?: "first" | "subsequent";
  /** The relay's fee in the token's base units. There with the path. */
  transferGaslessFee?: string;
  /** Opened to go on with an earlier try, however long ago that was. */
  isResumed?: true;
  /** The relay's id of the transfer that the summary follows. */
  resumeTransferId?: string;
};

/** Of the summary that has signed a transfer, which is saved with it. */
export const summaryIn = ({ data }: KeptTransfer): OtherAssetsSendSummaryParams | undefined =>
  (data as { summary?: OtherAssetsSendSummaryParams } | undefined)?.summary;
