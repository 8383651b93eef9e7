// Payments that other features know about before the chain's history lists them, such as the payout of a swap. Those
// features depend on this one, so it can't import them and uses `fetchDependency` instead.
import { useSyncExternalStore } from "react";
import { wait } from "@/base/async/wait";
import type { NetworkMode } from "@/base/config/networkModes";
import { fetchDependency } from "@/base/dependencies/dependencies";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";

type Rows = readonly OtherAssetsHistoryRow[];

export type FurtherHistoryRows = {
  /** Must return the same array until something changes. */
  rows(accountName: string, networkMode: NetworkMode): Rows;
  subscribe(listener: () => void): () => void;
};

declare module "@/base/dependencies/dependencies" {
  interface Dependencies {
    historyRows: FurtherHistoryRows;
  }
}

const FETCH_RETRY_DELAY_MS = 5000;
const NONE: Rows = [];
let source: FurtherHistoryRows | undefined;

async function loadAndSubscribe(listener: () => void, signal: AbortSignal): Promise<void> {
  while (!source) {
    try {
      source = await fetchDependency("historyRows");
    } catch {
      await wait(FETCH_RETRY_DELAY_MS, signal);
    }
  }
  if (signal.aborted) return;
  signal.addEventListener("abort", source.subscribe(listener));
  listener();
}

/** Loads the rows' code in the background. An open history shows the rows as soon as they're available. */
function subscribe(listener: () => void): () => void {
  const controller = new AbortController();
  // It only rejects after the listener has been removed.
  loadAndSubscribe(listener, controller.signal).catch(() => undefined);
  return () => controller.abort();
}

export const useFurtherHistoryRows = (accountName: string, networkMode: NetworkMode): Rows =>
  useSyncExternalStore(subscribe, () => source?.rows(accountName, networkMode) ?? NONE);
