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

/** After a run that may have saved a request, or has ended one. */
export const refreshKnownDeposits = (): Promise<void> =>
  queryClient.invalidateQueries({ queryKey: [SAVED_REQUEST] });

/** What this device knows of an order's deposit, at every moment. */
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
    // Until the stores can be read, and while somebody may end the request.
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
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- the traces lie in these three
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
