import type { KeptTransfer } from "../kept/keptTransfer";
import type { OtherAssetsAssetId, OtherAssetsNetwork } from "@/base/config/otherAssets";

/**
 * The summary's parameters. They're saved with the transfer, so that the summary can be reopened after an interruption.
 */
export type OtherAssetsSendSummaryParams = {
  network: OtherAssetsNetwork;
  assetId: OtherAssetsAssetId;
  assetSymbol: string;
  /** The recipient. */
  address: string;
  /** What the recipient gets, without the fee, in whole coins or tokens. */
  amount: string;
  decimals: number;
  nickname?: string;
  /** The network fee is paid in the token, through a relay. */
  useGasless?: boolean;
  buyOrderId?: string;
  /** Only set for the transfer relay. */
  transferGaslessPath?: "first" | "subsequent";
  /** The relay's fee in the token's base units. Set together with `transferGaslessPath`. */
  transferGaslessFee?: string;
  /** Opened to continue an earlier attempt, however old it is. */
  isResumed?: true;
  /** The relay's ID of the transfer that the summary is tracking. */
  resumeTransferId?: string;
};

/** The parameters of the summary on which a kept transfer was signed. */
export const summaryIn = ({ data }: KeptTransfer): OtherAssetsSendSummaryParams | undefined =>
  (data as { summary?: OtherAssetsSendSummaryParams } | undefined)?.summary;
