import type { TextKey, TextValues } from "@/i18n/keys";
import { getStakingContractAddresses } from "../contracts/addresses";
import { useReading } from "../wallet/useReading";
import { useVexaWallet } from "../wallet/useVexaWallet";
import type { Write } from "../write/contractWrite";
import { useFlow } from "../write/useFlow";
import type { EarnFlow } from "../write/writeNote";
import { withdrawRewards } from "./kelvStaking";
import {
  claimVexaRewards,
  extendVexaLock,
  readVexaStaking,
  redeemVexa,
  stakeVexa,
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
  const { data, refetch } = useReading(["vexa staking", ...addresses], readVexaStaking);
  const { run, running, isBusy } = useFlow();
  const isDone = async (what: EarnFlow, steps: (write: Write) => Promise<unknown>) =>
    (await run(account, what, steps)).kind === "done";

  return {
    ...wallet,
    ...data,
    isBusy,
    /** The flow that runs: "vexa stake", "vexa claim", "vexa redeem", "vexa extend" or "vault". */
    running: running?.flow,
    refreshAll: () => refetch(),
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
    /** The whole balance. */
    withdrawFromVault: () =>
      isDone(
        flow(
          "vault",
          "tradeAndEarn:vexaStaking.withdrawSuccess",
          "tradeAndEarn:vexaStaking.withdrawFailed",
        ),
        (write) => withdrawRewards(account!, write, data?.vaultBalance ?? 0n, data?.vaultBalance),
      ),
  };
}
