import { getSwapContractAddresses } from "../contracts/addresses";
import { useChainQuery } from "../wallet/useChainQuery";
import { useVexaWallet } from "../wallet/useVexaWallet";
import { readPoolPositions } from "./poolPositions";

export function usePoolPositions() {
  const { POSITION_MANAGER } = getSwapContractAddresses(useVexaWallet().networkMode);
  return useChainQuery(["pool positions", POSITION_MANAGER], readPoolPositions);
}
