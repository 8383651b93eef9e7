import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";

export type FirstRelayApproval = {
  networkMode: NetworkMode;
  network: OtherAssetsNetwork;
  privateKey: string;
  contractAddress: string;
  relayAddress: string;
  requiredAllowance: bigint;
};

type Tries = {
  /** Of an earlier try, which is waited for. */
  knownTxHash?: string;
  onBroadcast: (hash: string) => void;
};

/** Lets the relay of the first generation move the token, once. False when it may not. */
export async function approveRelay(
  { networkMode, ...approval }: FirstRelayApproval,
  tries: Tries,
): Promise<boolean> {
  const { sendErc20GaslessApproval } = await import("../../chains/evm/gaslessRelay");
  try {
    await sendErc20GaslessApproval(networkMode, { ...approval, ...tries });
    return true;
  } catch (error) {
    console.error("Gasless approval failed:", error);
    return false;
  }
}
