// Payments that other features know of before the chain's listing does, such as what a swap has paid out. Those
// features live above this one: the root hands in where their rows come from.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";

type Rows = readonly OtherAssetsHistoryRow[];
/** A hook; its result stays the same as long as nothing has changed. */
type UseRows = (accountName: string, networkMode: NetworkMode) => Rows;

const NONE: Rows = [];
let useSource: UseRows = () => NONE;

/** Once, before anything is drawn. */
export const setFurtherHistoryRows = (useRows: UseRows): void => {
  useSource = useRows;
};

export const useFurtherHistoryRows: UseRows = (accountName, networkMode) =>
  useSource(accountName, networkMode);
