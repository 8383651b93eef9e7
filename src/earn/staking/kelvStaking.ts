// Stakes of wrapped KELV. Load this module only where they are asked or changed: the chain's library is large.
import { formatEther } from "viem";
import { getStakingContracts } from "../contracts/contracts";
import { MIN_KELV_STAKE } from "../contracts/terms";
import { inChinese } from "../refusal";
import { readOr } from "../wallet/reading";
import { readTokenBalance } from "../wallet/tokenBalance";
import type { ReadContext } from "../wallet/useReading";
import { ensureAllowance, type Write } from "../write/contractWrite";
import { WriteFailure } from "../write/writeFailure";
import type { EarnAccount } from "../write/writeNote";

/** Amounts in base units, times in seconds since 1970. */
type KelvStakeInfo = {
  amount: bigint;
  lockEnd: bigint;
  /** How long it was locked when it was last changed. */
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
  // Whoever has a stake must be able to end it, whatever else the contract doesn't tell.
  const amountOf = (
    functionName: "getTotalKelvStaked" | "getTotalStaked" | "unDistributedRewards",
  ) => readOr(0n, () => client.readContract({ ...contract, functionName }));
  const isSet = (functionName: "isDistributing" | "paused") =>
    readOr(false, () => client.readContract({ ...contract, functionName }));
  const [info, wkelvBalance, cvxVexaBalance, claimableRewards, total, staked, spare, is, paused] =
    await Promise.all([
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
      amountOf("getTotalKelvStaked"),
      amountOf("getTotalStaked"),
      amountOf("unDistributedRewards"),
      isSet("isDistributing"),
      isSet("paused"),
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
      isDistributing: is,
      unDistributedRewards: spare,
      isPaused: paused,
    },
  };
}

type Staking = {
  account: EarnAccount;
  write: Write;
  /** As it was last read. */
  stakeInfo: KelvStakeInfo | undefined;
};

const stakeOf = ({ networkMode }: EarnAccount) => getStakingContracts(networkMode).wkelvStake;

const allowWkelv = ({ account, write }: Staking, amount: bigint) => {
  const { wkelv, wkelvStake } = getStakingContracts(account.networkMode);
  const allowance = { token: wkelv.address, spender: wkelvStake.address, amount, abi: wkelv.abi };
  return ensureAllowance(account, write, allowance);
};

function mustHaveStake({ stakeInfo }: Staking) {
  if (stakeInfo && stakeInfo.amount > 0n) return;
  throw new WriteFailure(inChinese("没有活跃的质押", "tradeAndEarn:dashboard.noActiveStake"));
}

export async function stakeKelv(staking: Staking, amount: bigint, lockTime: bigint) {
  if (amount < MIN_KELV_STAKE) {
    const least = formatEther(MIN_KELV_STAKE);
    throw new WriteFailure(
      inChinese(`最低质押量: ${least} WKELV`, "tradeAndEarn:kelvStaking.minStakeRequired", {
        amount: least,
      }),
    );
  }
  await allowWkelv(staking, amount);
  await staking.write({
    step: "stake",
    ...stakeOf(staking.account),
    functionName: "stakeKelv",
    args: [amount, lockTime],
  });
}

export async function addStakeAmount(staking: Staking, amount: bigint) {
  mustHaveStake(staking);
  await allowWkelv(staking, amount);
  await staking.write({
    step: "addStake",
    ...stakeOf(staking.account),
    functionName: "addStakeAmount",
    args: [amount],
  });
}

export async function extendStakeTime(staking: Staking, additionalTime: bigint) {
  mustHaveStake(staking);
  await staking.write({
    step: "extendTime",
    ...stakeOf(staking.account),
    functionName: "extendStakeTime",
    args: [additionalTime],
  });
}

/** Takes the receipt tokens of the stake back, too. */
export async function unstakeKelv(staking: Staking, amount: bigint) {
  const { account, write, stakeInfo } = staking;
  if (!stakeInfo || stakeInfo.amount < amount) {
    throw new WriteFailure(inChinese("质押数量不足", "tradeAndEarn:swap.insufficientBalance"));
  }
  const { cvxvexa, wkelvStake } = getStakingContracts(account.networkMode);
  const allowance = { token: cvxvexa.address, spender: wkelvStake.address, amount };
  await ensureAllowance(account, write, { ...allowance, abi: cvxvexa.abi });
  await write({
    step: "unstake",
    ...stakeOf(account),
    functionName: "unstakeKelv",
    args: [amount],
  });
}

/** Both stakes have their rewards there. `known`: as it was last read. */
export async function withdrawRewards(
  account: EarnAccount,
  write: Write,
  amount: bigint,
  known: bigint | undefined,
) {
  if (!known || amount > known) {
    throw new WriteFailure(inChinese("可领取奖励不足", "tradeAndEarn:kelvStaking.noRewards"));
  }
  await write({
    step: "withdrawRewards",
    ...getStakingContracts(account.networkMode).rewardsVault,
    functionName: "withdraw",
    args: [account.address, amount],
  });
}
