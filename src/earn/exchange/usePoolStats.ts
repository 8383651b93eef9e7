import { getPoolStatsAddresses } from "../contracts/addresses";
import { useChainQuery } from "../wallet/useChainQuery";
import { useVexaWallet } from "../wallet/useVexaWallet";
import { readPoolStats } from "./poolStats";

export function usePoolStats() {
  const { FACTORY, ZIRED, DORU } = getPoolStatsAddresses(useVexaWallet().networkMode);
  return useChainQuery(["pool stats", FACTORY, ZIRED, DORU], readPoolStats, { isPublic: true });
}
