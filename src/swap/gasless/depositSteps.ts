// What the steps of a deposit share that the swap relay brings to the chain. Whatever fails in them, nothing has left
// the device.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { SubmissionKey } from "@/otherassets/relays/saved/submissionStore";
import type { SwapGaslessDetail } from "../relay/gaslessDetail";
import type { SwapOrder } from "../relay/order";
import type { DepositAttachments } from "../relay/submitBody";
import type { SwapGaslessSavedSubmission } from "./savedSubmission";

export type SwapGaslessExecutionPhase =
  | "idle"
  | "checking_balance"
  | "approving"
  | "signing"
  | "submitting";

export type DepositToSign = {
  networkMode: NetworkMode;
  network: OtherAssetsNetwork;
  order: SwapOrder;
  /** To be signed; while an approval is renewed, as the relay tells it now. */
  gasless: SwapGaslessDetail;
  /** What was signed before, while an approval is renewed. */
  saved?: SwapGaslessSavedSubmission;
  key: SubmissionKey<SwapGaslessSavedSubmission>;
  /** The relay's address for which the key was made. */
  origin: string;
  walletAddress: string;
  /** Of the account's record of that network, and of its key. */
  networkAccountAddress: string;
  privateKeyAddress: string;
  privateKey: string;
  tokenAddress: string;
  tokenDecimals: number;
  chainId: number;
};

export type DepositServices = {
  /** After every wait: throws when the run is no longer wanted. */
  demandCurrent: () => void;
  onPhase: (phase: SwapGaslessExecutionPhase) => void;
  /** In base units. */
  readBalance: () => Promise<bigint>;
};

export type SignedDeposit = { signature: string; attachments: DepositAttachments };

export function demand(isSound: boolean, code: string): void {
  if (!isSound) throw new Error(code);
}
