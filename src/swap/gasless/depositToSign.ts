// Shared by the steps that sign a deposit for the swap relay to send. If one of them fails, nothing has been submitted.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { getBalance } from "@/otherassets/chains/balances";
import type { SubmissionKey } from "@/otherassets/relays/saved/submissionStore";
import type {
  OtherAssetsAssetBalance,
  OtherAssetsNetworkWallet,
} from "@/user/otherAssets/otherAssetsAccount";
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
  /** The request to sign. While its approval is being renewed, this is the relay's current version of it. */
  gasless: SwapGaslessDetail;
  walletAddress: string;
  networkAccount: OtherAssetsNetworkWallet;
  privateKey: string;
  asset: OtherAssetsAssetBalance;
  tokenAddress: string;
  tokenDecimals: number;
  chainId: number;
  /** An earlier request was submitted, but its approval has to be signed again. */
  isRecovering: boolean;
  /** The earlier request, as it was signed. */
  saved?: SwapGaslessSavedSubmission;
  key: SubmissionKey<SwapGaslessSavedSubmission>;
  /** The relay's URL when `key` was created. */
  origin: string;
};

export type SigningCallbacks = {
  /** Call this after every `await`. Throws if the run is no longer wanted. */
  assertCurrent: () => void;
  onPhase: (phase: SwapGaslessExecutionPhase) => void;
};

export type SignedDeposit = { signature: string; attachments: DepositAttachments };

export function assert(condition: boolean, code: string): void {
  if (!condition) throw new Error(code);
}

/** In base units. */
export async function readTokenBalance(deposit: DepositToSign): Promise<bigint> {
  const { networkMode, networkAccount: network, asset, tokenAddress: contractAddress } = deposit;
  return BigInt((await getBalance(networkMode, { network, asset, contractAddress })).balance);
}
