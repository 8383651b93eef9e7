import { useEffect, useState } from "react";
import { wait } from "@/base/async/wait";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { useOtherAssetsSendFlowStore } from "../../store/useOtherAssetsSendFlowStore";
import {
  selectActiveTransferGaslessJob,
  useTransferGaslessFlowStore,
} from "./useTransferGaslessFlowStore";
import type * as WatchModule from "./watchTransferJob";

const FETCH_RETRY_DELAY_MS = 3000;

/**
 * Loads the code for relay transfers, which few users ever need. Retries until it's loaded, since the device may be
 * offline.
 */
async function loadWatch(signal: AbortSignal): Promise<typeof WatchModule> {
  try {
    return await import("./watchTransferJob");
  } catch {
    await wait(FETCH_RETRY_DELAY_MS, signal);
    return loadWatch(signal);
  }
}

/** Tracks the account's relay transfer on one network until it ends, whichever screen is open. */
export function useActiveTransferGaslessNetworkWatch(
  account: string | null | undefined,
  network: OtherAssetsNetwork,
): void {
  const job = useTransferGaslessFlowStore((state) =>
    selectActiveTransferGaslessJob(state, account, network),
  );
  const isSendOpen = useOtherAssetsSendFlowStore(
    (state) => state.pendingTransaction?.network === network,
  );
  const [sentNotices] = useState<WatchModule.SentNotices>(() => ({}));

  useEffect(() => {
    if (!account || !job) return undefined;
    const controller = new AbortController();
    const { signal } = controller;
    loadWatch(signal).then(
      ({ watchTransferJob }) => watchTransferJob({ account, job, isSendOpen, sentNotices, signal }),
      () => undefined,
    );
    return () => controller.abort();
  }, [account, job, isSendOpen, sentNotices]);
}

/** The transfer relay only serves these two networks. */
export function useActiveTransferGaslessWatch(account: string | null | undefined): void {
  useActiveTransferGaslessNetworkWatch(account, "ethereum");
  useActiveTransferGaslessNetworkWatch(account, "bnb-smart-chain");
}
