import { entryOf } from "@/base/collections/entriesByName";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";
import {
  type OtherAssetsAccountHistory,
  useOtherAssetsTransactionStore,
} from "../store/useOtherAssetsTransactionStore";
import type { HistoryTarget } from "./historyAdapter";

export const PAGE_SIZE = 30;

/** How many requests one load may send for a history. The rest is loaded next time. */
export const MAX_REQUESTS = 20;

/** The key of the cursors for new transfers that didn't all fit into one load. */
export const newerKeyOf = (cursorKey: string): string => `${cursorKey}:newer`;

export const historyStore = () => useOtherAssetsTransactionStore.getState();

type Cursors = Omit<OtherAssetsAccountHistory, "transactions">;

/** A saved cursor, which shows how far a history has been loaded. */
export const cursorOf = <Name extends keyof Cursors>(
  { accountName }: Pick<HistoryTarget, "accountName">,
  name: Name,
  key: string,
): NonNullable<Cursors[Name]>[string] | undefined =>
  entryOf(historyStore().accounts, accountName)?.[name]?.[key] as never;

const NONE: readonly OtherAssetsHistoryRow[] = [];

export const cachedRows = ({
  accountName,
  txKey,
}: Pick<HistoryTarget, "accountName" | "txKey">): readonly OtherAssetsHistoryRow[] =>
  entryOf(historyStore().accounts, accountName)?.transactions[txKey] ?? NONE;

export function saveRows(target: HistoryTarget, rows: readonly OtherAssetsHistoryRow[]): void {
  if (rows.length > 0) historyStore().upsertTransactions(target.accountName, target.txKey, rows);
}
