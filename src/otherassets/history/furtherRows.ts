// Payments that other features know of before the chain's listing does, such as what a swap has paid out. Those
// features live above this one: the root hands in where their rows come from.
import { useSyncExternalStore } from "react";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";

type Rows = readonly OtherAssetsHistoryRow[];

export type FurtherHistoryRows = {
  /** The same list until something changes. */
  rows(accountName: string, networkMode: NetworkMode): Rows;
  subscribe(listener: () => void): () => void;
};

const NONE: Rows = [];
let source: FurtherHistoryRows | undefined;
const waiting = new Set<() => void>();

/** Once; screens that stand already show the rows from then on. */
export function setFurtherHistoryRows(given: FurtherHistoryRows): void {
  source = given;
  for (const listener of waiting) given.subscribe(listener);
  for (const listener of waiting) listener();
}

function subscribe(listener: () => void): () => void {
  let isOn = true;
  const tell = () => isOn && listener();
  waiting.add(tell);
  const end = source?.subscribe(tell);
  return () => {
    isOn = false;
    waiting.delete(tell);
    end?.();
  };
}

export const useFurtherHistoryRows = (accountName: string, networkMode: NetworkMode): Rows =>
  useSyncExternalStore(subscribe, () => source?.rows(accountName, networkMode) ?? NONE);
