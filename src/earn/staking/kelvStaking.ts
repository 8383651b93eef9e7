// Staking of WKELV. Load this module only where it's needed: it imports viem, which is large.
import { formatEther } from "viem";
import { getStakingContracts } from "../contracts/contracts";
import { MIN_KELV_STAKE } from "../contracts/terms";
import { chineseOr } from "../chineseOr";
import { readOr } from "../wallet/readOr";
import { readTokenBalance } from "../wallet/tokenBalance";
import type { ReadContext } from "../wallet/useChainQuery";
import { ensureAllowance, type Write } from "../write/contractWrite";
import { WriteError } from "../write/writeErrors";
import type { EarnAccount } from "../write/writeNote";

/** Amounts in base units, dates in seconds since 1970. */
type KelvStakeInfo = {
  amount: bigint;
  lockEnd: bigint;
  /** In seconds. How long the stake was locked for when it was last changed. */
  lockupTime: bigint;
  lastStakeTime: bigint;
};

export async function readKelvStaking({ client, address, networkMode }: ReadContext) {
  const { wkelvStake, wkelv, cvxvexa, rewardsVault } = getStakingContracts(networkMode);
  const { address: stake, abi } = wkelvStake;
  const { address: vault, abi: vaultAbi } = rewardsVault;
  if (!stake) return undefined;
  const contract = { address: stake, abi };
  const balanceOf = ({ address: token }: { address?: typeof stake }) =>
    token ? readOr(0n, () => readTokenBalance(client, token, address)) : 0n;
  // Users must be able to end their stake even if the contract refuses all other reads.
  const readAmount = (
    functionName: "getTotalKelvStaked" | "getTotalStaked" | "unDistributedRewards",
  ) => readOr(0n, () => client.readContract({ ...contract, functionName }));
  const readFlag = (functionName: "isDistributing" | "paused") =>
    readOr(false, () => client.readContract({ ...contract, functionName }));
  const [
    info,
    wkelvBalance,
    cvxVexaBalance,
    claimableRewards,
    total,
    staked,
    undistributedRewards,
    isDistributing,
    paused,
  ] = await Promise.all([
    client.readContract({ ...contract, functionName: "getStakeInfo", args: [address] }),
    balanceOf(wkelv),
    balanceOf(cvxvexa),
    vault
      ? readOr(0n, () =>
          client.readContract({
            address: vault,
            abi: vaultAbi,
            functionName: "getBalanceOf",
            args: [address],
          }),
        )
      : 0n,
    readAmount("getTotalKelvStaked"),
    readAmount("getTotalStaked"),
    readAmount("unDistributedRewards"),
    readFlag("isDistributing"),
    readFlag("paused"),
  ]);
  const { amount, latestTime, endLockupTime } = info;
  const locked = endLockupTime - latestTime;
  const stakeInfo: KelvStakeInfo = {
    amount,
    lockEnd: endLockupTime,
    lockupTime: locked > 0n ? locked : 0n,
    lastStakeTime: latestTime,
  };
  return {
    stakeInfo,
    wkelvBalance,
    cvxVexaBalance,
    claimableRewards,
    contractStatus: {
      totalKelvStaked: total,
      totalVexaStaked: staked,
      claimableRewards,
      isDistributing,
      unDistributedRewards: undistributedRewards,
      isPaused: paused,
    },
  };
}

type StakingContext = {
  account: EarnAccount;
  write: Write;
  /** The wallet's stake, as last read. */
  stakeInfo: KelvStakeInfo | undefined;
};

const stakeContractOf = ({ networkMode }: EarnAccount) =>
  getStakingContracts(networkMode).wkelvStake;

const ensureWkelvAllowance = ({ account, write }: StakingContext, amount: bigint) => {
  const { wkelv, wkelvStake } = getStakingContracts(account.networkMode);
  const allowance = { token: wkelv.address, spender: wkelvStake.address, amount, abi: wkelv.abi };
  return ensureAllowance(account, write, allowance);
};

function assertHasStake({ stakeInfo }: StakingContext) {
  if (stakeInfo && stakeInfo.amount > 0n) return;
  throw new WriteError(chineseOr("没有活跃的质押", "tradeAndEarn:dashboard.noActiveStake"));
}

export async function stakeKelv(staking: StakingContext, amount: bigint, lockTime: bigint) {
  if (amount < MIN_KELV_STAKE) {
    const least = formatEther(MIN_KELV_STAKE);
    throw new WriteError(
      chineseOr(`最低质押量: ${least} WKELV`, "tradeAndEarn:kelvStaking.minStakeRequired", {
        amount: least,
      }),
    );
  }
  await ensureWkelvAllowance(staking, amount);
  await staking.write({
    step: "stake",
    ...stakeContractOf(staking.account),
    functionName: "stakeKelv",
    args: [amount, lockTime],
  });
}

export async function addStakeAmount(staking: StakingContext, amount: bigint) {
  assertHasStake(staking);
  await ensureWkelvAllowance(staking, amount);
  await staking.write({
    step: "addStake",
    ...stakeContractOf(staking.account),
    functionName: "addStakeAmount",
    args: [amount],
  });
}

export async function extendStakeTime(staking: StakingContext, additionalTime: bigint) {
  assertHasStake(staking);
  await staking.write({
    step: "extendTime",
    ...stakeContractOf(staking.account),
    functionName: "extendStakeTime",
    args: [additionalTime],
  });
}

/** The contract also takes back the receipt tokens of the stake. */
export async function unstakeKelv(staking: StakingContext, amount: bigint) {
  const { account, write, stakeInfo } = staking;
  if (!stakeInfo || stakeInfo.amount < amount) {
    throw new WriteError(chineseOr("质押数量不足", "tradeAndEarn:swap.insufficientBalance"));
  }
  const { cvxvexa, wkelvStake } = getStakingContracts(account.networkMode);
  const allowance = { token: cvxvexa.address, spender: wkelvStake.address, amount };
  await ensureAllowance(account, write, { ...allowance, abi: cvxvexa.abi });
  await write({
    step: "unstake",
    ...stakeContractOf(account),
    functionName: "unstakeKelv",
    args: [amount],
  });
}

/**
 * Withdraws rewards from the vault, for the screens of both kinds of staking. `lastKnown`: the vault's balance for this
 * wallet, as last read.
 */
export async function withdrawRewards(
  account: EarnAccount,
  write: Write,
  amount: bigint,
  lastKnown: bigint | undefined,
) {
  if (!lastKnown || amount > lastKnown) {
    throw new WriteError(chineseOr("可领取奖励不足", "tradeAndEarn:kelvStaking.noRewards"));
  }
  await write({
    step: "withdrawRewards",
    ...getStakingContracts(account.networkMode).rewardsVault,
    functionName: "withdraw",
    args: [account.address, amount],
  });
}
