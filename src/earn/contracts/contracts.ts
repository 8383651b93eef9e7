// Each contract of trading and earning: where it stands, and how it is called. Load this module only where that is done:
// the chain's library is large.
import type { NetworkMode } from "@/base/config/networkModes";
import { getStakingContractAddresses, getSwapContractAddresses } from "./addresses";
import {
  Erc20Abi,
  FactoryAbi,
  PositionManagerAbi,
  QuoterV2Abi,
  SwapRouterAbi,
} from "./exchangeAbis";
import { StakedVexaV2Abi, WkelvStakeAbi } from "./stakingAbis";
import { cvxVEXAAbi, RewardsVaultAbi, WKelvAbi, ZIREDAbi } from "./tokenAbis";

export const SWAP_CONTRACT_ABIS = {
  ZIRED: ZIREDAbi,
  DORU: Erc20Abi,
  SWAP_ROUTER: SwapRouterAbi,
  QUOTER_V2: QuoterV2Abi,
  FACTORY: FactoryAbi,
  POSITION_MANAGER: PositionManagerAbi,
};

/** One without an address is not there. */
export function getSwapContracts(networkMode: NetworkMode) {
  const addresses = getSwapContractAddresses(networkMode);
  return {
    zired: { address: addresses.ZIRED, abi: SWAP_CONTRACT_ABIS.ZIRED },
    doru: { address: addresses.DORU, abi: SWAP_CONTRACT_ABIS.DORU },
    swapRouter: { address: addresses.SWAP_ROUTER, abi: SWAP_CONTRACT_ABIS.SWAP_ROUTER },
    quoterV2: { address: addresses.QUOTER_V2, abi: SWAP_CONTRACT_ABIS.QUOTER_V2 },
    factory: { address: addresses.FACTORY, abi: SWAP_CONTRACT_ABIS.FACTORY },
    positionManager: {
      address: addresses.POSITION_MANAGER,
      abi: SWAP_CONTRACT_ABIS.POSITION_MANAGER,
    },
  };
}

/** One without an address is not there. */
export function getStakingContracts(networkMode: NetworkMode) {
  const addresses = getStakingContractAddresses(networkMode);
  return {
    wkelvStake: { address: addresses.WKELVSTAKE, abi: WkelvStakeAbi },
    stakedVexa: { address: addresses.STAKED_VEXA, abi: StakedVexaV2Abi },
    rewardsVault: { address: addresses.REWARDS_VAULT, abi: RewardsVaultAbi },
    zired: { address: addresses.ZIRED, abi: ZIREDAbi },
    wkelv: { address: addresses.WKELV, abi: WKelvAbi },
    cvxvexa: { address: addresses.CVXVEXA, abi: cvxVEXAAbi },
  };
}
