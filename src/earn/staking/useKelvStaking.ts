import { hasLoadFailed } from "@/ui/loading/QueryBoundary";
import { getStakingContractAddresses } from "../contracts/addresses";
import { MIN_KELV_STAKE } from "../contracts/terms";
import { useChainQuery } from "../wallet/useChainQuery";
import { useVexaWallet } from "../wallet/useVexaWallet";
import { hasSucceeded } from "../write/runWithToast";
import { useFlow } from "../write/useFlow";
import { earnFlow } from "../write/writeNote";
import {
  addStakeAmount,
  extendStakeTime,
  readKelvStaking,
  stakeKelv,
  unstakeKelv,
  withdrawRewards,
} from "./kelvStaking";

const FLOWS = {
  stake: earnFlow(
    "wkelv stake",
    "tradeAndEarn:kelvStaking.stakeSuccess",
    "tradeAndEarn:kelvStaking.stakeFailed",
  ),
  addStake: earnFlow(
    "wkelv add",
    "tradeAndEarn:kelvStaking.addMoreSuccess",
    "tradeAndEarn:kelvStaking.addMoreFailed",
  ),
  extendTime: earnFlow(
    "wkelv extend",
    "tradeAndEarn:kelvStaking.extendSuccess",
    "tradeAndEarn:kelvStaking.extendFailed",
  ),
  unstake: earnFlow(
    "wkelv unstake",
    "tradeAndEarn:kelvStaking.unstakeSuccess",
    "tradeAndEarn:kelvStaking.unstakeFailed",
  ),
  withdrawRewards: earnFlow(
    "vault",
    "tradeAndEarn:kelvStaking.claimSuccess",
    "tradeAndEarn:kelvStaking.claimFailed",
  ),
};

/**
 * The wallet's WKELV stake, and what users can do with it. Each operation resolves to whether it succeeded, no matter
 * how long that takes.
 */
export function useKelvStaking() {
  const wallet = useVexaWallet();
  const { account, networkMode } = wallet;
  const addresses = Object.values(getStakingContractAddresses(networkMode));
  const query = useChainQuery(["kelv staking", ...addresses], async (context) =>
    // React Query doesn't accept undefined as data.
    ({ found: await readKelvStaking(context) }),
  );
  const figures = query.data?.found;
  const stakeInfo = figures?.stakeInfo;
  const claimableRewards = figures?.claimableRewards ?? 0n;

  const { run, running, isBusy, failure } = useFlow();
  const createOperation =
    <Args extends unknown[]>(
      name: Exclude<keyof typeof FLOWS, "withdrawRewards">,
      execute: (staking: Parameters<typeof stakeKelv>[0], ...args: Args) => Promise<void>,
    ) =>
    async (...args: Args): Promise<boolean> => {
      const steps = (write: Parameters<typeof stakeKelv>[0]["write"]) =>
        execute({ account: account!, write, stakeInfo }, ...args);
      return hasSucceeded(await run(account, FLOWS[name], steps));
    };
  const operation = Object.entries(FLOWS).find(([, { name }]) => name === running?.flow)?.[0];

  return {
    ...wallet,
    isLoadingData: query.data === undefined,
    /** Nothing was ever loaded, and the last attempt failed. */
    hasLoadFailed: hasLoadFailed(query),
    stakeInfo,
    wkelvBalance: figures?.wkelvBalance ?? 0n,
    cvxVexaBalance: figures?.cvxVexaBalance ?? 0n,
    claimableRewards,
    contractStatus: figures?.contractStatus,
    isPending: isBusy,
    currentOperation: running?.step === "approve" ? "approve" : operation,
    error: failure?.text,
    refetchAll: () => query.refetch(),
    stakeKelv: createOperation("stake", stakeKelv),
    addStakeAmount: createOperation("addStake", addStakeAmount),
    extendStakeTime: createOperation("extendTime", extendStakeTime),
    unstakeKelv: createOperation("unstake", unstakeKelv),
    withdrawRewards: async (amount: bigint): Promise<boolean> => {
      const result = await run(account, FLOWS.withdrawRewards, (write) =>
        withdrawRewards(account!, write, amount, claimableRewards),
      );
      return hasSucceeded(result);
    },
    MIN_KELV_STAKE,
  };
}
