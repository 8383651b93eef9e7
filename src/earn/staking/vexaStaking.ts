// Staking of VEXA, which is wrapped first. Load this module only where it's needed: it imports viem, which is large.
import type { Hex } from "viem";
import { createVexaClient } from "@/layer2/chain/vexaClient";
import { getStakingContracts } from "../contracts/contracts";
import type { ReadContext } from "../wallet/useChainQuery";
import { readOr } from "../wallet/readOr";
import { readTokenBalance } from "../wallet/tokenBalance";
import { ensureAllowance, type Write } from "../write/contractWrite";
import { NO_CONTRACT, WriteError } from "../write/writeErrors";
import type { EarnAccount } from "../write/writeNote";
import { useWrappedCoinStore, wrappedAmountOf } from "./useWrappedCoinStore";

/** Amounts in base units. Anything that has no contract, or that its contract refuses to return, is undefined. */
export async function readVexaStaking({ client, address, networkMode }: ReadContext) {
  const { zired, stakedVexa, rewardsVault } = getStakingContracts(networkMode);
  const { address: token } = zired;
  const { address: stake, abi } = stakedVexa;
  const { address: vault, abi: vaultAbi } = rewardsVault;
  const readStake = async () => {
    if (!stake || !token) return undefined;
    const contract = { address: stake, abi };
    const [[amount], lockStatus, poolData, currentRewards] = await Promise.all([
      client.readContract({
        ...contract,
        functionName: "getUserStakeData",
        args: [address, token],
      }),
      readOr(undefined, async () => {
        const [currentLockEnd, , isLocked, remainingLockDays, canExtend] =
          await client.readContract({
            ...contract,
            functionName: "getLockStatus",
            args: [address],
          });
        return { currentLockEnd, isLocked, remainingLockDays, canExtend };
      }),
      readOr(undefined, async () => {
        const [, remainingPool, , totalStaked] = await client.readContract({
          ...contract,
          functionName: "getAssetPoolData",
          args: [token],
        });
        return { remainingPool, totalStaked };
      }),
      readOr(undefined, () =>
        client.readContract({
          ...contract,
          functionName: "getCurrentRewardsBalance",
          args: [address],
        }),
      ),
    ]);
    return { userStakeData: { amount }, lockStatus, poolData, currentRewards };
  };
  const [vexaBalance, ziredBalance, staked, vaultBalance] = await Promise.all([
    client.getBalance({ address }),
    token && readOr(undefined, () => readTokenBalance(client, token, address)),
    readOr(undefined, readStake),
    vault &&
      readOr(undefined, () =>
        client.readContract({
          address: vault,
          abi: vaultAbi,
          functionName: "getBalanceOf",
          args: [address],
        }),
      ),
  ]);
  return { vexaBalance, ziredBalance, vaultBalance, ...staked };
}

const MIN_LOCK_DAYS = 2;
const MAX_LOCK_DAYS = 1460;

const stakeContractOf = ({ networkMode }: EarnAccount) =>
  getStakingContracts(networkMode).stakedVexa;

/** VEXA that was wrapped for earlier stakes but not staked. Less if the wallet no longer holds all of it. */
async function wrappedLeftover({ networkMode, address }: EarnAccount, token: Hex): Promise<bigint> {
  await useWrappedCoinStore.persist.whenLoaded();
  const wrapped = wrappedAmountOf({ networkMode, address });
  if (wrapped === 0n) return 0n;
  const held = await readTokenBalance(createVexaClient(networkMode), token, address as Hex);
  return held < wrapped ? held : wrapped;
}

/** Wraps VEXA, one to one. If the wrapped VEXA isn't staked, the next stake uses it. */
export const depositVexaToZired = (
  account: EarnAccount,
  write: Write,
  amount: bigint,
  isLast = true,
) =>
  write({
    step: "wrap",
    isLast,
    ...getStakingContracts(account.networkMode).zired,
    functionName: "deposit",
    args: [account.address],
    value: amount,
    books: { kind: "wrapped", amount: String(amount) },
  });

export const unwrapZiredToVexa = (account: EarnAccount, write: Write, amount: bigint) =>
  write({
    step: "unwrap",
    ...getStakingContracts(account.networkMode).zired,
    functionName: "withdraw",
    args: [amount],
  });

/** Allows the staking contract to spend this amount, not an unlimited one. */
export function approveZired(account: EarnAccount, write: Write, amount: bigint) {
  const { zired, stakedVexa } = getStakingContracts(account.networkMode);
  const allowance = { token: zired.address, spender: stakedVexa.address, amount, abi: zired.abi };
  return ensureAllowance(account, write, allowance);
}

/** Stakes VEXA. Uses what's left over from earlier wrapping, and wraps only the rest. */
export async function stakeVexa(
  account: EarnAccount,
  write: Write,
  amount: bigint,
  lockDays: number,
) {
  const { zired, stakedVexa } = getStakingContracts(account.networkMode);
  // Don't wrap anything if there's no contract to stake it in.
  if (!zired.address || !stakedVexa.address) throw new WriteError(NO_CONTRACT);
  const rest = amount - (await wrappedLeftover(account, zired.address));
  if (rest > 0n) await depositVexaToZired(account, write, rest, false);
  await approveZired(account, write, amount);
  if (lockDays < MIN_LOCK_DAYS || lockDays > MAX_LOCK_DAYS) {
    throw new WriteError(
      `Lock period must be between ${MIN_LOCK_DAYS} and ${MAX_LOCK_DAYS} days (got ${lockDays}).`,
    );
  }
  await write({
    step: "stake",
    ...stakeContractOf(account),
    functionName: "stakeWithLockDays",
    args: [account.address, amount, BigInt(lockDays)],
    reverted: "Stake transaction reverted on-chain (tx {{hash}}).",
    books: { kind: "stakedWrapped", amount: String(amount) },
  });
}

export const claimVexaRewards = (account: EarnAccount, write: Write, amount: bigint) =>
  write({
    step: "claim",
    ...stakeContractOf(account),
    functionName: "claimRewards",
    args: [account.address, amount],
  });

export const redeemVexa = (account: EarnAccount, write: Write, amount: bigint) =>
  write({
    step: "redeem",
    ...stakeContractOf(account),
    functionName: "redeem",
    args: [account.address, amount],
  });

export const extendVexaLock = (account: EarnAccount, write: Write, days: number) =>
  write({
    step: "extend",
    ...stakeContractOf(account),
    functionName: "extendLockPeriod",
    args: [BigInt(days)],
  });
