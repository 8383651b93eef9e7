import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import {
  transferGaslessChainForNetwork,
  transferGaslessTokenForSymbol,
} from "../../relays/transfer/transferPath";

const APPROVAL_STATUSES = ["APPROVAL_RESERVED", "APPROVAL_PENDING", "AWAITING_SIGNATURE"];
const SUBMITTED_STATUSES = [
  "RELAY_QUEUED",
  "RELAY_PENDING",
  "RELAY_CONFIRMING",
  "VERIFYING_ON_CHAIN",
  "CONFIRMED",
  "FAILED",
  "EXPIRED",
];

/** The stage that the progress page shows for a status of the transfer relay. */
export function transferGaslessPendingStep(status: string): { step: number; approving: boolean } {
  if (APPROVAL_STATUSES.includes(status)) return { step: 0, approving: true };
  return { step: SUBMITTED_STATUSES.includes(status) ? 2 : 1, approving: false };
}

export const isVerifyingOnChain = (status: string): boolean =>
  status === "RELAY_CONFIRMING" || status === "VERIFYING_ON_CHAIN";

/** Whether gasless transfers of the token use the transfer relay, if one is configured. */
export const isTransferGaslessEvmToken = (network: OtherAssetsNetwork, symbol: string): boolean =>
  transferGaslessChainForNetwork(network) !== undefined &&
  transferGaslessTokenForSymbol(symbol) !== undefined;
