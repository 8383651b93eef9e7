// What an account sees of its transactions, and how its history is split into pages.
import type { Ledger, Transaction } from "./ledger";
import { KELV } from "./tokens";

/** What an account sent and received, without change and fees. */
function amountsFor(owner: string, tx: Transaction, asset: string) {
  const isSender = tx.from === owner;
  let given = 0n;
  let got = 0n;
  for (const coin of tx.outputs) {
    if (coin.asset !== asset || coin.role === "change") continue;
    if (isSender && coin.role === undefined && tx.kind !== "mint") given += coin.amount;
    if (coin.owner === owner) got += coin.amount;
  }
  if (isSender && tx.kind === "burn" && asset === tx.token) {
    for (const coin of tx.inputs) if (coin.asset === asset) given += coin.amount;
    for (const coin of tx.outputs) if (coin.asset === asset) given -= coin.amount;
  }
  return { sendAmount: String(given), recvAmount: String(got) };
}

export function historyRow(ledger: Ledger, owner: string, tx: Transaction) {
  const token = tx.token === undefined ? undefined : ledger.read().tokens.get(tx.token);
  return {
    txid: tx.txid,
    ...amountsFor(owner, tx, KELV),
    fee: String(tx.fee),
    blockHeight: tx.height ?? -1,
    txType: tx.kind,
    timestamp: tx.timestamp,
    ...(token && {
      nvt: { ...token, operation: tx.kind, ...amountsFor(owner, tx, token.identifier) },
    }),
  };
}

/**
 * A page of `least` rows or a few more, newest first, from the block at height `pivot` down. If `pivot` is -1, it's the
 * newest page. Wallets request the next page at two below `nextPivotBlockHeight`, and stop when a page's two pivots are
 * equal. So a page only ends between two blocks, and only where its pivots differ.
 */
export function historyPage(
  ledger: Ledger,
  rows: readonly Transaction[],
  pivot: number,
  least: number,
) {
  const { height: tip } = ledger.read();
  const top = pivot < 0 ? tip : pivot;
  const page: Transaction[] = [];
  let lowest = top + 1;
  for (let index = rows.length - 1; index >= 0; index -= 1) {
    const tx = rows[index]!;
    const height = tx.height ?? Infinity;
    if (pivot >= 0 && height > top) continue;
    if (height < lowest && page.length >= least && lowest + 1 < top) {
      return { pivotBlockHeight: top, nextPivotBlockHeight: lowest + 1, transactions: page };
    }
    lowest = Math.min(lowest, height);
    page.push(tx);
  }
  return { pivotBlockHeight: top, nextPivotBlockHeight: top, transactions: page };
}
