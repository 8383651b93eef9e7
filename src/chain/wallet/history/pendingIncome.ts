// What is still on its way to the account, by the rows that are in no block yet.
import { bn } from "@/base/amounts/decimal";
import { isPendingRow, type MainChainHistoryRow } from "./historyRow";

function sumOfPending(
  rows: readonly MainChainHistoryRow[],
  incomeOf: (row: MainChainHistoryRow) => readonly [received?: string, sent?: string],
): string {
  // One transaction may stand in several rows, of which one knows its block already.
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

/** In sub-units of the token that all rows are about. */
export const pendingNVTIncomeSubunits = (rows: readonly MainChainHistoryRow[]): string =>
  sumOfPending(rows, ({ nvt }) =>
    nvt?.operation === "transfer" ? [nvt.recvAmount, nvt.sendAmount] : [],
  );
