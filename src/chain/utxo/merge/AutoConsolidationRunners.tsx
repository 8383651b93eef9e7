import { useEffect, useEffectEvent, useState } from "react";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { isDAZAccount } from "@/user/accounts/account";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useGetSummary } from "../../node/chainQueries";
import { useAutoConsolidatedIdentifiers } from "../../payment/outputs/autoConsolidated";
import {
  selectNvtTransferInFlight,
  useNvtTransferFlightStore,
} from "../../payment/outputs/useNvtTransferFlightStore";
import { isBeingSplit, useUtxoSplitJobStore } from "../../payment/outputs/useUtxoSplitJobStore";
import { CONSOLIDATION_CONFIRM_RECHECK_MS } from "../../tokens/spendWait";
import { useNVTDetail } from "../../tokens/tokenQueries";
import { createMergeRunner } from "./mergeRunner";
import { useSilentWakeRegistration } from "./silentWake";
import { useBackgroundConsolidationSchedule } from "./useBackgroundConsolidationSchedule";

/** Merges tokens automatically, in the foreground and in the background. Mounted once; renders nothing. */
export function AutoConsolidationRunners() {
  const identifiers = useAutoConsolidatedIdentifiers();
  useBackgroundConsolidationSchedule(identifiers);
  useSilentWakeRegistration(identifiers);
  return identifiers.map((identifier) => (
    <AutoConsolidationRunner key={identifier} identifier={identifier} />
  ));
}

function AutoConsolidationRunner({ identifier }: { identifier: string }) {
  useNvtAutoConsolidation(identifier);
  return null;
}

function useNvtAutoConsolidation(identifier: string): void {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const accountAddress = account?.shortAddress;
  const isPaying = useNvtTransferFlightStore(selectNvtTransferInFlight);
  const isActive = useUtxoSplitJobStore(
    ({ job }) => !isBeingSplit(job, { networkMode, accountAddress, identifier }),
  );
  const { data: item, dataUpdatedAt, refetch } = useNVTDetail(identifier, isActive);
  const avgBlockTimeSec = useGetSummary(isActive).data?.payload.avgBlockTimeLast1k;
  const [{ advance, forget }] = useState(() => createMergeRunner());
  const { start, cancel } = useDelayedCall();

  useEffect(forget, [forget, accountAddress, networkMode, isActive]);

  const advanceMerge = useEffectEvent(() => {
    const spendKeySeed = account && isDAZAccount(account) && account.spendKeyRootSeed;
    if (!isActive || isPaying || !item || !spendKeySeed) return;
    const next = advance({ account, item, avgBlockTimeSec });
    if (next === "wait") cancel();
    if (next === "poll again") start(() => void refetch(), CONSOLIDATION_CONFIRM_RECHECK_MS);
  });
  // Every response from the node counts, even if it says the same as the last one.
  useEffect(() => advanceMerge(), [account, isActive, isPaying, dataUpdatedAt]);
}
