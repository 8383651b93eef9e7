// What the steps of a deposit share that the swap relay brings to the chain. Whatever fails in them, nothing has left
// the device.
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
  /** To be signed; while an approval is renewed, as the relay tells it now. */
  gasless: SwapGaslessDetail;
  walletAddress: string;
  networkAccount: OtherAssetsNetworkWallet;
  privateKey: string;
  asset: OtherAssetsAssetBalance;
  tokenAddress: string;
  tokenDecimals: number;
  chainId: number;
  /** An earlier request needs its approval signed once more. */
  isRecovering: boolean;
  /** That request, as it was signed. */
  saved?: SwapGaslessSavedSubmission;
  key: SubmissionKey<SwapGaslessSavedSubmission>;
  /** The relay's address for which the key was made. */
  origin: string;
};

export type SigningCallbacks = {
  /** After every wait: throws when the run is no longer wanted. */
  assertCurrent: () => void;
  onPhase: (phase: SwapGaslessExecutionPhase) => void;
};

export type SignedDeposit = { signature: string; attachments: DepositAttachments };

export function assert(condition: boolean, code: string): void {
  if (!condition) throw new Error(code);
}

/** What the wallet has of the token, in base units. */
export async function readTokenBalance(deposit: DepositToSign): Promise<bigint> {
  const { networkMode, networkAccount: network, asset, tokenAddress: contractAddress } = deposit;
  return BigInt((await getBalance(networkMode, { network, asset, contractAddress })).balance);
}
