import type { TextKey, TextValues } from "@/i18n/keys";
import { isMissing } from "@/ui/loading/Answered";
import { getStakingContractAddresses } from "../contracts/addresses";
import { useReading } from "../wallet/useReading";
import { useVexaWallet } from "../wallet/useVexaWallet";
import type { Write } from "../write/contractWrite";
import { useFlow } from "../write/useFlow";
import type { EarnFlow } from "../write/writeNote";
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

const flow = (name: string, success: TextKey, failure: TextKey, values?: TextValues): EarnFlow => ({
  name,
  success: { key: success, values },
  failure: { key: failure, tellsReason: true },
});

/** The wallet's stake of the chain's own coin, and what can be done with it. */
export function useVexaStaking() {
  const wallet = useVexaWallet();
  const { account, networkMode } = wallet;
  const addresses = Object.values(getStakingContractAddresses(networkMode));
  const reading = useReading(["vexa staking", ...addresses], readVexaStaking);
  const { data, refetch } = reading;
  const { run, running, isBusy } = useFlow();
  const isRunning = (name: string) => running?.flow === name;
  const isDone = async (what: EarnFlow, steps: (write: Write) => Promise<unknown>) =>
    (await run(account, what, steps)).kind === "done";

  return {
    ...wallet,
    ...data,
    /** The node has never answered. */
    isUnread: isMissing(reading),
    isBusy,
    isDepositPending: running?.step === "wrap",
    isApprovePending: running?.step === "approve",
    isStakePending: isRunning("vexa stake"),
    isClaimPending: isRunning("vexa claim"),
    isRedeemPending: isRunning("vexa redeem"),
    isUnwrapPending: isRunning("vexa unwrap"),
    isExtendPending: isRunning("vexa extend"),
    isWithdrawPending: isRunning("vault"),
    refreshAll: () => refetch(),
    /** Stakes wrap by themselves what they need. */
    depositVexaToZired: (amount: bigint) =>
      isDone({ name: "vexa wrap" }, (write) => depositVexaToZired(account!, write, amount)),
    approve: (amount: bigint) =>
      isDone({ name: "vexa approve" }, (write) => approveZired(account!, write, amount)),
    unwrapZiredToVexa: (amount: bigint) =>
      isDone({ name: "vexa unwrap" }, (write) => unwrapZiredToVexa(account!, write, amount)),
    stake: (amount: bigint, lockDays: number) =>
      isDone(
        flow(
          "vexa stake",
          "tradeAndEarn:vexaStaking.stakeSuccess",
          "tradeAndEarn:vexaStaking.stakeFailed",
        ),
        (write) => stakeVexa(account!, write, amount, lockDays),
      ),
    /** The whole rewards, as they were last read. */
    claimRewards: () =>
      isDone(
        flow(
          "vexa claim",
          "tradeAndEarn:vexaStaking.claimSuccess",
          "tradeAndEarn:vexaStaking.claimFailed",
        ),
        (write) => claimVexaRewards(account!, write, data?.currentRewards ?? 0n),
      ),
    redeem: (amount: bigint) =>
      isDone(
        flow(
          "vexa redeem",
          "tradeAndEarn:vexaStaking.redeemSuccess",
          "tradeAndEarn:vexaStaking.redeemFailed",
        ),
        (write) => redeemVexa(account!, write, amount),
      ),
    extendLockPeriod: (days: number) =>
      isDone(
        flow("vexa extend", "own:earn.lockExtended", "own:earn.extendFailed", { days }),
        (write) => extendVexaLock(account!, write, days),
      ),
    /** Without an amount the whole balance. */
    withdrawFromVault: (amount?: bigint) =>
      isDone(
        flow(
          "vault",
          "tradeAndEarn:vexaStaking.withdrawSuccess",
          "tradeAndEarn:vexaStaking.withdrawFailed",
        ),
        (write) => {
          const { vaultBalance = 0n } = data ?? {};
          return withdrawRewards(account!, write, amount || vaultBalance, vaultBalance);
        },
      ),
  };
}
