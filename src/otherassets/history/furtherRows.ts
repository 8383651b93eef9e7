// Payments that other features know of before the chain's listing does, such as what a swap has paid out. Those
// features live above this one.
import { useSyncExternalStore } from "react";
import { wait } from "@/base/async/wait";
import type { NetworkMode } from "@/base/config/networkModes";
import { fetchDependency } from "@/base/dependencies/dependencies";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";

type Rows = readonly OtherAssetsHistoryRow[];

export type FurtherHistoryRows = {
  /** The same list until something changes. */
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

/** A history that stands already shows the rows as soon as their code is there. */
function subscribe(listener: () => void): () => void {
  const controller = new AbortController();
  // It fails only when nobody waits any more.
  loadAndSubscribe(listener, controller.signal).catch(() => undefined);
  return () => controller.abort();
}

export const useFurtherHistoryRows = (accountName: string, networkMode: NetworkMode): Rows =>
  useSyncExternalStore(subscribe, () => source?.rows(accountName, networkMode) ?? NONE);
