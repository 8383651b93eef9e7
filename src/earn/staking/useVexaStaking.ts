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
/** The contract's word is as old as the reading: the lock may have ended since. */
const isStillLocked = (lock: Lock) => lock.isLocked && lockEndMs(lock) > Date.now();

/** The wallet's stake of the chain's own coin, and what can be done with it. */
export function useVexaStaking() {
  const wallet = useVexaWallet();
  const { account, networkMode } = wallet;
  const addresses = Object.values(getStakingContractAddresses(networkMode));
  const query = useChainQuery(["vexa staking", ...addresses], readVexaStaking);
  const { data, refetch } = query;
  const lock = data?.lockStatus;
  // What it gives may be a minute older than the answer: it has the screen drawn anew, no more.
  useNow(lock ? lockEndMs(lock) : 0, 60_000);
  const { run, running, isBusy } = useFlow();
  const isRunning = ({ name }: EarnFlow) => running?.flow === name;
  /** However late. */
  const execute = async (flow: EarnFlow, steps: (write: Write) => Promise<unknown>) =>
    hasSucceeded(await run(account, flow, steps));

  return {
    ...wallet,
    ...data,
    lockStatus: lock && { ...lock, isLocked: isStillLocked(lock) },
    /** The node has never answered. */
    isUnread: hasLoadFailed(query),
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
    /** Stakes wrap by themselves what they need. */
    depositVexaToZired: (amount: bigint) =>
      execute(FLOWS.wrap, (write) => depositVexaToZired(account!, write, amount)),
    approve: (amount: bigint) =>
      execute(FLOWS.approve, (write) => approveZired(account!, write, amount)),
    unwrapZiredToVexa: (amount: bigint) =>
      execute(FLOWS.unwrap, (write) => unwrapZiredToVexa(account!, write, amount)),
    stake: (amount: bigint, lockDays: number) =>
      execute(FLOWS.stake, (write) => stakeVexa(account!, write, amount, lockDays)),
    /** The whole rewards, as they were last read. */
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
    /** Without an amount the whole balance. */
    withdrawFromVault: (amount?: bigint) =>
      execute(FLOWS.withdraw, (write) => {
        const { vaultBalance = 0n } = data ?? {};
        return withdrawRewards(account!, write, amount || vaultBalance, vaultBalance);
      }),
  };
}
