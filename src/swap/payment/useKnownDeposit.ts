import { useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { queryClient } from "@/base/query/queryClient";
import { loadKeptTransfers, useKeptTransfers } from "@/otherassets/kept/transferRepositories";
import { useTransferGaslessFlowStore } from "@/otherassets/relays/jobs/useTransferGaslessFlowStore";
import {
  DEPOSIT_STORES,
  depositOf,
  hasRelayJob,
  hasSavedRequest,
  tracesOf,
  type DepositPlace,
  type KnownDeposit,
} from "./knownDeposit";
import { useSwapDepositNoteStore } from "./useSwapDepositNoteStore";
import { useSwapNvtPaymentStore } from "./useSwapNvtPaymentStore";

const SAVED_REQUEST = "swapSavedRequest";
const POLL_INTERVAL_MS = 3000;

/** Call this after anything that may have saved a request or ended one. */
export const refreshKnownDeposits = (): Promise<void> =>
  queryClient.invalidateQueries({ queryKey: [SAVED_REQUEST] });

/** What this device knows about an order's deposit, kept up to date. */
export function useKnownDeposit(place: DepositPlace, enabled = true): KnownDeposit {
  const { networkMode, swapId, accountAddress, network, wallet } = place;
  const { data: isSaved } = useQuery({
    queryKey: [SAVED_REQUEST, networkMode, network, wallet, swapId],
    queryFn: async () => {
      await loadKeptTransfers();
      await Promise.all(DEPOSIT_STORES.map(({ persist }) => persist.whenLoaded()));
      return hasSavedRequest(place);
    },
    enabled: enabled && swapId !== "",
    networkMode: "always",
    staleTime: 0,
    // Polls until the stores can be read, and as long as there's a saved request, which may end at any time.
    refetchInterval: ({ state }) => state.data !== false && POLL_INTERVAL_MS,
  });
  const hasJob = useTransferGaslessFlowStore(({ activeByAccount }) =>
    hasRelayJob(activeByAccount, place),
  );
  const kept = useKeptTransfers();
  const payments = useSwapNvtPaymentStore((state) => state.payments);
  const notes = useSwapDepositNoteStore((state) => state.notes);

  return useMemo(() => {
    if (isSaved === undefined) return { state: "reading" };
    const traces = tracesOf({ networkMode, swapId, accountAddress, network, wallet });
    return depositOf({ ...traces, isSaved, hasJob });
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- `tracesOf` reads these three stores
  }, [
    isSaved,
    hasJob,
    kept,
    payments,
    notes,
    networkMode,
    swapId,
    accountAddress,
    network,
    wallet,
  ]);
}
