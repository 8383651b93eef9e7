// Payments that the histories don't list yet, though their owner knows of them: he lies above the wallet, and hands
// their rows in.
import { useMemo } from "react";
import { create } from "zustand";
import type { MainChainHistoryRow } from "./historyRow";

type Rows = readonly MainChainHistoryRow[];

/** The newest account's alone. */
export const useInFlightRowStore = create<{ inFlight: Rows }>()(() => ({ inFlight: [] }));

/** However a service writes it. */
export const normalizeTxId = (txId: string | undefined): string =>
  txId?.trim().toLowerCase().replace(/^0x/, "") ?? "";

/** Those that a list doesn't show yet. `home`: all of them; `nvt`: what was paid in tokens. */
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

/** Before the rows of a history, until it lists them itself. `identifier`: only those of this token. */
export function useWithInFlight(history: Rows, identifier?: string): Rows {
  const listed = useMemo(() => new Set(history.map(({ txId }) => txId)), [history]);
  const { home, nvt } = useInFlightBuyTransfers(listed);
  return useMemo(() => {
    const missing =
      identifier === undefined ? home : nvt.filter((row) => row.nvt?.identifier === identifier);
    return missing.length > 0 ? [...missing, ...history] : history;
  }, [home, nvt, history, identifier]);
}
