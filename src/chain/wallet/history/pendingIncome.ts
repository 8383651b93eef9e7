// What the account is about to receive, according to the history rows that haven't been mined yet.
import { bn } from "@/base/amounts/decimal";
import { isPendingRow, type MainChainHistoryRow } from "./historyRow";

function sumOfPending(
  rows: readonly MainChainHistoryRow[],
  incomeOf: (row: MainChainHistoryRow) => readonly [received?: string, sent?: string],
): string {
  // A transaction may have several rows, and one of them may already be marked as mined.
  const counted = new Set(rows.filter((row) => !isPendingRow(row)).map(({ txId }) => txId));
  let sum = bn(0);
  for (const row of rows) {
    if (!isPendingRow(row) || counted.has(row.txId)) continue;
    counted.add(row.txId);
    const [received, sent] = incomeOf(row);
    const income = bn(received).minus(bn(sent));
    if (income.isFinite() && income.gt(0)) sum = sum.plus(income);
  }
  return sum.toFixed();
}

/** In KELV sub-units. */
export const pendingKelvIncomeSubunits = (rows: readonly MainChainHistoryRow[]): string =>
  sumOfPending(rows, ({ nvt, userReceivedAmount, userSentAmount }) =>
    nvt ? [] : [userReceivedAmount, userSentAmount],
  );

/** In sub-units of the token. All rows must be about the same one. */
export const pendingNVTIncomeSubunits = (rows: readonly MainChainHistoryRow[]): string =>
  sumOfPending(rows, ({ nvt }) =>
    nvt?.operation === "transfer" ? [nvt.recvAmount, nvt.sendAmount] : [],
  );
