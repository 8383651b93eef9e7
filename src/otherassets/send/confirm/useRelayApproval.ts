import { useRef, useState } from "react";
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

/** Lets the relay of the first generation move the token, once. A second try waits for the first one's approval. */
export function useRelayApproval() {
  const sent = useRef<string>(undefined);
  const [hasFailed, setHasFailed] = useState(false);
  return {
    hasFailed,
    reset: () => setHasFailed(false),
    async approve({ networkMode, ...approval }: FirstRelayApproval): Promise<boolean> {
      const { sendErc20GaslessApproval } = await import("../../chains/evm/gaslessRelay");
      try {
        await sendErc20GaslessApproval(networkMode, {
          ...approval,
          knownTxHash: sent.current,
          onBroadcast: (hash) => {
            sent.current = hash;
          },
        });
        return true;
      } catch (error) {
        console.error("Gasless approval failed:", error);
        setHasFailed(true);
        return false;
      }
    },
  };
}
