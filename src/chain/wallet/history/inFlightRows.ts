// Payments that the histories don't list yet, though their owner knows of them: he lies above the wallet, and hands
// their rows in.
import { useMemo } from "react";
import { create } from "zustand";
import type { MainChainHistoryRow } from "./historyRow";

type Rows = readonly MainChainHistoryRow[];

/** The newest account's alone. */
export const useInFlightRowStore = create<{ inFlight: Rows }>()(() => ({ inFlight: [] }));

/** However a service writes it. */
export const plainTxId = (txId: string | undefined): string =>
  txId?.trim().toLowerCase().replace(/^0x/, "") ?? "";

/** Before the rows of a history, until it lists them itself. `identifier`: only those of this token. */
export function useWithInFlight(history: Rows, identifier?: string): Rows {
  const inFlight = useInFlightRowStore((state) => state.inFlight);
  return useMemo(() => {
    const listed = new Set(inFlight.length > 0 ? history.map(({ txId }) => plainTxId(txId)) : []);
    const missing = inFlight.filter(
      ({ txId, nvt }) =>
        !listed.has(txId) && (identifier === undefined || nvt?.identifier === identifier),
    );
    return missing.length > 0 ? [...missing, ...history] : history;
  }, [inFlight, history, identifier]);
}
