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
  /** The approval of an earlier attempt. It's awaited before another one is sent. */
  knownTxHash?: string;
  onBroadcast: (hash: string) => void;
};

/** Approves the token for the v1 relay, unless it's approved already. Resolves to false if that fails. */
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
