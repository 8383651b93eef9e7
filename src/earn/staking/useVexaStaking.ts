import { useNow } from "@/base/async/useNow";
import { hasLoadFailed } from "@/ui/loading/QueryBoundary";
import { getStakingContractAddresses } from "../contracts/addresses";
import { useChainQuery } from "../wallet/useChainQuery";
import { useVexaWallet } from "../wallet/useVexaWallet";
import type { Write } from "../write/contractWrite";
import { hasSucceeded } from "../write/runWithToast";
import { useFlow } from "../write/useFlow";
import { type EarnFlow, earnFlow } from "../write/writeNote";
import { withdrawRewards } from "./kelvStaking";
import {
  approveZired,
  claimVexaRewards,
  depositVexaToZired,
  extendVexaLock,
  readVexaStaking,
  redeemVexa,
  stakeVexa,
  unwrapZiredToVexa,
} from "./vexaStaking";

const FLOWS = {
  wrap: { name: "vexa wrap" },
  approve: { name: "vexa approve" },
  unwrap: { name: "vexa unwrap" },
  stake: earnFlow(
    "vexa stake",
    "tradeAndEarn:vexaStaking.stakeSuccess",
    "tradeAndEarn:vexaStaking.stakeFailed",
  ),
  claim: earnFlow(
    "vexa claim",
    "tradeAndEarn:vexaStaking.claimSuccess",
    "tradeAndEarn:vexaStaking.claimFailed",
  ),
  redeem: earnFlow(
    "vexa redeem",
    "tradeAndEarn:vexaStaking.redeemSuccess",
    "tradeAndEarn:vexaStaking.redeemFailed",
  ),
  extend: earnFlow("vexa extend", "own:earn.lockExtended", "own:earn.extendFailed"),
  withdraw: earnFlow(
    "vault",
    "tradeAndEarn:vexaStaking.withdrawSuccess",
    "tradeAndEarn:vexaStaking.withdrawFailed",
  ),
} satisfies Record<string, EarnFlow>;

type Lock = { isLocked: boolean; currentLockEnd: bigint };

/** In ms. */
const lockEndMs = ({ currentLockEnd }: Lock) => Number(currentLockEnd) * 1000;
/** The lock may have ended since `isLocked` was read. */
const isStillLocked = (lock: Lock) => lock.isLocked && lockEndMs(lock) > Date.now();

/** The wallet's VEXA stake, and what users can do with it. */
export function useVexaStaking() {
  const wallet = useVexaWallet();
  const { account, networkMode } = wallet;
  const addresses = Object.values(getStakingContractAddresses(networkMode));
  const query = useChainQuery(["vexa staking", ...addresses], readVexaStaking);
  const { data, refetch } = query;
  const lock = data?.lockStatus;
  // Rerenders the screen every minute until the lock ends. Don't use the returned time: it may be a minute old.
  useNow(lock ? lockEndMs(lock) : 0, 60_000);
  const { run, running, isBusy } = useFlow();
  const isRunning = ({ name }: EarnFlow) => running?.flow === name;
  /** Resolves to whether the flow succeeded, no matter how long that takes. */
  const execute = async (flow: EarnFlow, steps: (write: Write) => Promise<unknown>) =>
    hasSucceeded(await run(account, flow, steps));

  return {
    ...wallet,
    ...data,
    lockStatus: lock && { ...lock, isLocked: isStillLocked(lock) },
    /** Nothing was ever loaded, and the last attempt failed. */
    hasLoadFailed: hasLoadFailed(query),
    isBusy,
    isDepositPending: running?.step === "wrap",
    isApprovePending: running?.step === "approve",
    isStakePending: isRunning(FLOWS.stake),
    isClaimPending: isRunning(FLOWS.claim),
    isRedeemPending: isRunning(FLOWS.redeem),
    isUnwrapPending: isRunning(FLOWS.unwrap),
    isExtendPending: isRunning(FLOWS.extend),
    isWithdrawPending: isRunning(FLOWS.withdraw),
    refreshAll: () => refetch(),
    /** Not needed before `stake`, which wraps what it needs. */
    depositVexaToZired: (amount: bigint) =>
      execute(FLOWS.wrap, (write) => depositVexaToZired(account!, write, amount)),
    approve: (amount: bigint) =>
      execute(FLOWS.approve, (write) => approveZired(account!, write, amount)),
    unwrapZiredToVexa: (amount: bigint) =>
      execute(FLOWS.unwrap, (write) => unwrapZiredToVexa(account!, write, amount)),
    stake: (amount: bigint, lockDays: number) =>
      execute(FLOWS.stake, (write) => stakeVexa(account!, write, amount, lockDays)),
    /** Claims all rewards, using the amount that was last read. */
    claimRewards: () =>
      execute(FLOWS.claim, (write) =>
        claimVexaRewards(account!, write, data?.currentRewards ?? 0n),
      ),
    redeem: (amount: bigint) =>
      execute(FLOWS.redeem, (write) => redeemVexa(account!, write, amount)),
    extendLockPeriod: (days: number) => {
      const success = { ...FLOWS.extend.success!, values: { days } };
      return execute({ ...FLOWS.extend, success }, (write) =>
        extendVexaLock(account!, write, days),
      );
    },
    /** Without an amount, withdraws the whole balance. */
    withdrawFromVault: (amount?: bigint) =>
      execute(FLOWS.withdraw, (write) => {
        const { vaultBalance = 0n } = data ?? {};
        return withdrawRewards(account!, write, amount || vaultBalance, vaultBalance);
      }),
  };
}
