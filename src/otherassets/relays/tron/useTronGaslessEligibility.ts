import { useState } from "react";
import type { NetworkMode } from "@/base/config/networkModes";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useRetryWhileShown } from "@/ui/navigation/useRetryWhileShown";
import { getTronGaslessApiUrl } from "../../endpoints/urls";
import { useAsyncValue } from "../../send/form/useAsyncValue";
import type { TronGaslessEligibilityState } from "./tronForwarder";
import { resolveTronGaslessContracts } from "./tronRules";

/** Stays "error" during retries, until one of them succeeds. */
type Status = "idle" | "unavailable" | "loading" | "success" | "error";

type Reading = { eligibility?: TronGaslessEligibilityState; failedAt?: number };

/**
 * Whether the forwarder can send a wallet's USDT, according to the chain. Checked again whenever the wallet or the
 * configuration changes.
 */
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
  const canFetch = enabled && !!apiUrl && !!contracts && from !== "";
  const key = canFetch ? JSON.stringify({ networkMode, apiUrl, contracts, from }) : undefined;

  const read = async (): Promise<Reading> => {
    try {
      const { readTronGaslessEligibilityState } = await import("./tronForwarder");
      const account = { networkMode, from, contracts: contracts! };
      return { eligibility: await readTronGaslessEligibilityState(account) };
    } catch (error) {
      console.error("TRON Gasless eligibility failed:", error);
      return { failedAt: Date.now() };
    }
  };
  const first = useAsyncValue(key, read);
  const [again, setAgain] = useState<{ first: Reading; reading: Reading }>();
  const last = again && again.first === first ? again.reading : first;
  const refresh = async () => {
    if (key === undefined) return undefined;
    const reading = await read();
    // Only replaces the result that was refreshed. The hook may have moved on to another wallet.
    if (first) setAgain({ first, reading });
    return reading.eligibility;
  };
  useRetryWhileShown(last?.failedAt, refresh);
  const statusOfRead = (): Status => {
    if (!last) return "loading";
    return last.eligibility ? "success" : "error";
  };
  const status = canFetch ? statusOfRead() : enabled ? "unavailable" : "idle";
  const eligibility = status === "success" ? last?.eligibility : undefined;
  return {
    apiUrl,
    contracts,
    eligibility,
    status,
    isLoading: status === "loading",
    isAvailable: eligibility !== undefined,
    refresh,
  };
}
