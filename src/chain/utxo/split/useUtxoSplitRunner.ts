/*
 * Feeds the stored split job with the node's answers. While a job runs for the current account and
 * network, one of two queries is switched on, the KELV status or the token's detail, and its data
 * goes to the runner's `advance`. The reply decides whether one more request is planned soon or a
 * planned one is cancelled.
 */
import { useEffect, useState } from "react";
import { getDAZAccountPrivacyLevel } from "@/base/addresses/addresses";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { isDAZAccount } from "@/user/accounts/account";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useDAZUserStatus } from "../../accounts/accountQueries";
import {
  selectNvtTransferInFlight,
  useNvtTransferFlightStore,
} from "../../payment/outputs/useNvtTransferFlightStore";
import {
  isUtxoSplitJobFor,
  useUtxoSplitJobStore,
} from "../../payment/outputs/useUtxoSplitJobStore";
import { CONSOLIDATION_CONFIRM_RECHECK_MS } from "../../tokens/spendWait";
import { useNVTDetail } from "../../tokens/tokenQueries";
import { createSplitRunner } from "./splitRunner";

/** Continues the current account's split, no matter which screen is open. Mounted once. */
export function useUtxoSplitRunner(): void {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const job = useUtxoSplitJobStore((state) => state.job);
  const isPaying = useNvtTransferFlightStore(selectNvtTransferInFlight);
  // Created once per mount, because the runner keeps its busy flag and its counts in a closure. A
  // new one on each render would forget that a stage is still being sent.
  const [{ advance }] = useState(() => createSplitRunner());
  const { start, cancel } = useDelayedCall();

  const isActive =
    isUtxoSplitJobFor(job, networkMode, account?.shortAddress) && job.status === "running";
  const isKelv = job?.asset === "kelv";
  const { detectorRootKey = "" } = account ?? {};
  const privacyLevel = getDAZAccountPrivacyLevel(account as object | undefined);
  const kelv = useDAZUserStatus({ detectorRootKey, privacyLevel }, isActive && isKelv);
  const token = useNVTDetail(job?.identifier ?? "", isActive && !isKelv);
  const { data, dataUpdatedAt, refetch } = isKelv ? kelv : token;

  // Every response counts, even if it's the same as the last one.
  useEffect(() => {
    // Nothing reaches the runner during a payment. When the payment ends, `isPaying` changes and
    // the effect runs again with the data at hand.
    if (!isActive || isPaying || !data || !account || !isDAZAccount(account)) return;
    const next = advance(account, data);
    if (next === "wait") cancel();
    if (next === "poll again") start(() => void refetch(), CONSOLIDATION_CONFIRM_RECHECK_MS);
  }, [account, isActive, isPaying, data, dataUpdatedAt, refetch, advance, start, cancel]);
}
