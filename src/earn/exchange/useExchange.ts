import { useReading } from "../wallet/useReading";
import { getSwapContractAddresses } from "../contracts/addresses";
import { useVexaWallet } from "../wallet/useVexaWallet";
import { readPoolPositions } from "./poolPositions";
import { readPoolStats } from "./poolStats";

/** What the wallet has lent to the exchange's pools. */
export function usePoolPositions() {
  const { POSITION_MANAGER } = getSwapContractAddresses(useVexaWallet().networkMode);
  return useReading(["pool positions", POSITION_MANAGER], readPoolPositions);
}

/** The pools of coin and dollar. */
export function usePoolStats() {
  const { FACTORY, ZIRED, DORU } = getSwapContractAddresses(useVexaWallet().networkMode);
  return useReading(["pool stats", FACTORY, ZIRED, DORU], readPoolStats, { isPublic: true });
}
