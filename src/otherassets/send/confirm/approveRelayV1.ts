import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";

export type RelayV1Approval = {
  networkMode: NetworkMode;
  network: OtherAssetsNetwork;
  privateKey: string;
  contractAddress: string;
  relayAddress: string;
  requiredAllowance: bigint;
};

type ApprovalTracking = {
  /** Of an earlier try, which is waited for. */
  knownTxHash?: string;
  onBroadcast: (hash: string) => void;
};

/** Lets the relay of the first generation move the token, once. False when it may not. */
export async function approveRelayV1(
  { networkMode, ...approval }: RelayV1Approval,
  tracking: ApprovalTracking,
): Promise<boolean> {
  const { sendErc20GaslessApproval } = await import("../../chains/evm/gaslessRelay");
  try {
    await sendErc20GaslessApproval(networkMode, { ...approval, ...tracking });
    return true;
  } catch (error) {
    console.error("Gasless approval failed:", error);
    return false;
  }
}
