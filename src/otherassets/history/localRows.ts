// Rows that a history shows before the chain lists them: transfers just sent from this device, and payments that other
// features know about. Each is replaced by the chain's own row of the same transaction.
import { useEffect, useMemo } from "react";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";
import {
  type OtherAssetsLocalTx,
  useOtherAssetsLocalTxs,
  useOtherAssetsLocalTxStore,
} from "../store/useOtherAssetsLocalTxStore";
import { useFurtherHistoryRows } from "./furtherRows";
import { newestTimeFirst } from "./newestTimeFirst";

type Row = OtherAssetsHistoryRow;
type Rows = readonly Row[];

const LOCAL = "local:";

export const isLocalOtherAssetsHistoryRow = ({ uniqueId }: Row): boolean =>
  uniqueId.startsWith(LOCAL);

const localKey = (network: string, hash: string) => `${network}:${hash.toLowerCase()}`;
const localKeyOf = ({ network, txId }: Row) => localKey(network, txId);

/** The chain's own row of a transaction. */
export const findIndexedOtherAssetsHistoryRow = (
  rows: Rows,
  network: string,
  hash: string,
): Row | undefined =>
  rows.find(
    (row) => !isLocalOtherAssetsHistoryRow(row) && localKeyOf(row) === localKey(network, hash),
  );

export const toLocalOtherAssetsHistoryRow = (record: OtherAssetsLocalTx): Row => ({
  uniqueId: LOCAL + localKey(record.network, record.txHash),
  txId: record.txHash,
  blockNum: "",
  blockTimestamp: new Date(record.timestamp).toISOString(),
  transferType: "send",
  from: record.fromAddress,
  to: record.toAddress,
  value: record.value,
  asset: record.assetId,
  network: record.network,
  decimal: record.decimals,
  contractAddress: record.contractAddress,
  symbol: record.assetSymbol,
  status: record.status,
});

/** Hashes of the records whose transactions the chain already lists. */
export function indexedLocalTxHashes(rows: Rows, records: readonly OtherAssetsLocalTx[]): string[] {
  if (records.length === 0) return [];
  const listed = new Set(rows.map(localKeyOf));
  return records
    .filter(({ network, txHash }) => listed.has(localKey(network, txHash)))
    .map(({ txHash }) => txHash);
}

const withRows = (rows: Rows, added: Rows): Rows =>
  added.length === 0 ? rows : newestTimeFirst([...added, ...rows]);

/** Leaves out Tron, where the wallet polls for the chain's own row instead. */
export function mergeLocalOtherAssetsHistory(
  rows: Rows,
  records: readonly OtherAssetsLocalTx[],
  networkMode: NetworkMode,
): Rows {
  const own = records.filter(
    (record) => record.networkMode === networkMode && record.network !== "tron",
  );
  const indexed = new Set(indexedLocalTxHashes(rows, own));
  const unlisted = own.filter(({ txHash }) => !indexed.has(txHash));
  return withRows(rows, unlisted.map(toLocalOtherAssetsHistoryRow));
}

/** Solana's signatures are case-sensitive. Hashes on the other chains come with and without "0x". */
function transactionKeyOf({ network, txId }: Row): string {
  const id = txId.trim();
  if (network === "solana") return `${network}:${id}`;
  return `${network}:${id.toLowerCase().replace(/^0x(?=[0-9a-f]{64}$)/, "")}`;
}

/** Adds the rows of other features, unless their transactions are already listed. */
export function mergeThorchainNativeHistory(rows: Rows, further: Rows): Rows {
  if (further.length === 0) return rows;
  const known = new Set(rows.map(transactionKeyOf));
  const added = further.filter((row) => {
    const key = transactionKeyOf(row);
    const isNew = !known.has(key);
    known.add(key);
    return isNew;
  });
  return withRows(rows, added);
}

/**
 * Adds the device's own rows and those of other features to the chain's. Deletes records that the chain already lists.
 */
export function useOtherAssetsHistoryWithLocal(
  accountName: string,
  networkMode: NetworkMode,
  rows: Rows,
): Rows {
  const records = useOtherAssetsLocalTxs(accountName);
  const further = useFurtherHistoryRows(accountName, networkMode);
  const indexed = useMemo(() => indexedLocalTxHashes(rows, records).join(), [rows, records]);
  useEffect(() => {
    if (indexed === "") return;
    useOtherAssetsLocalTxStore.getState().removeLocalTxs(accountName, indexed.split(","));
  }, [accountName, indexed]);
  return useMemo(
    () =>
      mergeThorchainNativeHistory(
        mergeLocalOtherAssetsHistory(rows, records, networkMode),
        further,
      ),
    [rows, records, networkMode, further],
  );
}
