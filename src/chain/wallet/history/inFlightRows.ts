// Rows for recent purchases that the histories don't list yet, both for what was paid and for the KELV that was bought.
// `InFlightBuys` in `src/trade` adds them, since this folder can't import from there.
import { useMemo } from "react";
import { create } from "zustand";
import type { MainChainHistoryRow } from "./historyRow";

type Rows = readonly MainChainHistoryRow[];

/** The current account's rows. */
export const useInFlightRowStore = create<{ inFlight: Rows }>()(() => ({ inFlight: [] }));

/** Makes transaction IDs comparable, since services write them differently. */
export const normalizeTxId = (txId: string | undefined): string =>
  txId?.trim().toLowerCase().replace(/^0x/, "") ?? "";

/** The rows that a list doesn't show yet. `home` has all of them, `nvt` only those in tokens. */
export function useInFlightBuyTransfers(
  knownTxIds: ReadonlySet<string>,
  enabled = true,
): { home: Rows; nvt: Rows } {
  const inFlight = useInFlightRowStore((state) => state.inFlight);
  return useMemo(() => {
    if (!enabled || inFlight.length === 0) return { home: [], nvt: [] };
    const known = new Set([...knownTxIds].map(normalizeTxId));
    const home = inFlight.filter(({ txId }) => !known.has(txId));
    return { home, nvt: home.filter(({ nvt }) => nvt !== undefined) };
  }, [inFlight, knownTxIds, enabled]);
}

/**
 * Puts the in-flight rows above a history until it lists them itself. With an `identifier`, only those in that token.
 */
export function useWithInFlight(history: Rows, identifier?: string): Rows {
  const listed = useMemo(() => new Set(history.map(({ txId }) => txId)), [history]);
  const { home, nvt } = useInFlightBuyTransfers(listed);
  return useMemo(() => {
    const missing =
      identifier === undefined ? home : nvt.filter((row) => row.nvt?.identifier === identifier);
    return missing.length > 0 ? [...missing, ...history] : history;
  }, [home, nvt, history, identifier]);
}
