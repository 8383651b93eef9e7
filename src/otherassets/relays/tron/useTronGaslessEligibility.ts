import { useState } from "react";
import type { NetworkMode } from "@/base/config/networkModes";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { getTronGaslessApiUrl } from "../../endpoints/addresses";
import { useAnswerFor } from "../../send/form/useAnswerFor";
import type { TronGaslessEligibilityState } from "./tronForwarder";
import { resolveTronGaslessContracts } from "./tronRules";

type Status = "idle" | "unavailable" | "loading" | "success" | "error";

/** Whether the forwarder serves a wallet on Tron, by the chain's own word. Read again with each change. */
export function useTronGaslessEligibility({
  networkMode,
  from,
  enabled,
}: {
  networkMode: NetworkMode;
  from: string;
  enabled: boolean;
}) {
  const section = useServerConfigStore(({ serverConfig }) => serverConfig?.otherAssets);
  const apiUrl = getTronGaslessApiUrl(networkMode);
  const contracts = resolveTronGaslessContracts(networkMode, section);
  const canAsk = enabled && !!apiUrl && !!contracts && from !== "";
  const key = canAsk ? JSON.stringify({ networkMode, apiUrl, contracts, from }) : undefined;

  const read = async () => {
    try {
      const { readTronGaslessEligibilityState } = await import("./tronForwarder");
      return await readTronGaslessEligibilityState({ networkMode, from, contracts: contracts! });
    } catch (error) {
      console.error("TRON Gasless eligibility failed:", error);
      return undefined;
    }
  };
  const first = useAnswerFor(key, async () => ({ eligibility: await read() }));
  const [again, setAgain] = useState<{ key: string; eligibility?: TronGaslessEligibilityState }>();
  const last = again && again.key === key ? again : first;
  const statusOfRead = (): Status => {
    if (!last) return "loading";
    return last.eligibility ? "success" : "error";
  };
  const status = canAsk ? statusOfRead() : enabled ? "unavailable" : "idle";
  const eligibility = status === "success" ? last?.eligibility : undefined;
  return {
    apiUrl,
    contracts,
    eligibility,
    status,
    isLoading: status === "loading",
    isAvailable: eligibility !== undefined,
    refresh: async () => {
      if (key === undefined) return undefined;
      const fresh = await read();
      setAgain({ key, eligibility: fresh });
      return fresh;
    },
  };
}
