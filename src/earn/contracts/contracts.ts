// The addresses and ABIs of the contracts for trading and earning. Load this module only where it's needed: it imports
// viem, which is large.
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

/** Contracts without an address can't be used on this network. */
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

/** Contracts without an address can't be used on this network. */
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
