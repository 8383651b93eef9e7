import { entryOf } from "@/base/collections/entriesByName";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";
import {
  type OtherAssetsAccountHistory,
  useOtherAssetsTransactionStore,
} from "../store/useOtherAssetsTransactionStore";
import type { HistoryTarget } from "./historyAdapter";

export const PAGE_SIZE = 30;

/** A walk that would need more goes on with the next refresh. */
export const MAX_REQUESTS = 20;

/** Where a walk from the newest transfer down is kept that was cut off. */
export const newerKeyOf = (cursorKey: string): string => `${cursorKey}:newer`;

export const historyStore = () => useOtherAssetsTransactionStore.getState();

type Cursors = Omit<OtherAssetsAccountHistory, "transactions">;

/** How far something has been read. */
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
