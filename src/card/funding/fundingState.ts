// Whether the deposit for an open request is on its way, so that nobody is asked to pay it twice.
import { bn } from "@/base/amounts/decimal";
import { toDate } from "@/base/dates/txDateTime";
import { isAddressOf, type UserAccount } from "@/user/accounts/account";
import type { BrelFundingRecord } from "../client/useBrelCardStore";

/** How long after a deposit the user is not asked for another one. */
export const REFUND_LOCK_MS = 300_000;
/** Clocks of node and device differ. */
const MAX_CLOCK_DIFFERENCE_MS = 300_000;

export const isRecent = ({ at }: BrelFundingRecord, now: number): boolean =>
  now - at < REFUND_LOCK_MS;

/** All deposits that a book holds, newest first. */
export function depositsIn(last: BrelFundingRecord | undefined): BrelFundingRecord[] {
  if (!last) return [];
  const { earlier = [], ...newest } = last;
  return [newest, ...earlier];
}

/** Of this request, whichever was paid last. */
export const depositFor = (
  request: { id: string } | undefined,
  last: BrelFundingRecord | undefined,
): BrelFundingRecord | undefined =>
  depositsIn(last).find(({ intentId }) => intentId === request?.id);

/** A row of the token's history; amounts in sub-units. */
type Row = {
  txId?: string;
  timestamp?: number | string;
  blockHeight?: number;
  nvt?: { operation?: string; sendAmount?: string; recvAmount?: string };
};

export type TokenHistory = {
  rows: readonly Row[];
  /** When these rows came, in ms; 0 before the first answer. */
  answeredAt: number;
  /** There are older ones that are not among them. */
  hasMore: boolean;
};

type HistoryQuery = {
  data?: { pages: { transactions: readonly Row[] }[] };
  dataUpdatedAt: number;
  hasNextPage: boolean;
};

/** Of the newest page. The user may have read further back elsewhere: then there are older rows as well. */
export const newestHistory = ({
  data,
  dataUpdatedAt,
  hasNextPage,
}: HistoryQuery): TokenHistory => ({
  rows: data?.pages[0]?.transactions ?? [],
  answeredAt: dataUpdatedAt,
  hasMore: hasNextPage || (data?.pages.length ?? 0) > 1,
});

export type FundingState = "pending" | "confirmed";

const timeOf = ({ timestamp }: Row) => toDate(timestamp)?.getTime();

/** The deposit in the history. Its amount names it only where no txid was kept. */
export function fundingRow(record: BrelFundingRecord, rows: readonly Row[]): Row | undefined {
  if (record.txid) return rows.find(({ txId }) => txId === record.txid);
  return rows.find((row) => {
    const { operation, sendAmount, recvAmount } = row.nvt ?? {};
    const at = timeOf(row);
    return (
      operation === "transfer" &&
      bn(sendAmount).minus(bn(recvAmount)).eq(record.subUnits) &&
      (at === undefined || at >= record.at - MAX_CLOCK_DIFFERENCE_MS)
    );
  });
}

/** The history reaches back beyond the deposit, and it is not there. */
function isMissingFromHistory(
  record: BrelFundingRecord,
  { rows, answeredAt, hasMore }: TokenHistory,
): boolean {
  const oldest = rows.at(-1);
  const reachesBack =
    !hasMore || (oldest && (timeOf(oldest) ?? Infinity) < record.at - MAX_CLOCK_DIFFERENCE_MS);
  return answeredAt > record.at + REFUND_LOCK_MS && !!reachesBack;
}

type Funding = {
  /** The record of the request that is open; none when it belongs to another one. */
  record: BrelFundingRecord | undefined;
  history: TokenHistory;
  /** The history is that of the account that has paid. */
  isPayerCurrent: boolean;
  now: number;
  /** Locks every record, not only an open one, until the history shows that nothing has come of it. */
  waitsForHistory?: boolean;
};

/**
 * `isLocked`: no further deposit may be asked for. A record locks by itself for five minutes, and one whose outcome is
 * open beyond that, until the payer's own history shows that nothing has come of it.
 */
export function fundingOf({
  record,
  history,
  isPayerCurrent,
  now,
  waitsForHistory = false,
}: Funding): {
  state?: FundingState;
  isLocked: boolean;
  /** Nobody knows yet whether it has reached the chain. */
  isOutcomeUnknown: boolean;
} {
  if (!record) return { isLocked: false, isOutcomeUnknown: false };
  const row = fundingRow(record, history.rows);
  const isOutcomeUnknown = record.isOpen === true && !row;
  const isAwaited = isOutcomeUnknown || (waitsForHistory && !row);
  const isLocked =
    isRecent(record, now) ||
    (isAwaited && !(isPayerCurrent && isMissingFromHistory(record, history)));
  const found = row && ((row.blockHeight ?? 0) < 0 ? "pending" : "confirmed");
  return {
    state: found ?? (isLocked ? "pending" : undefined),
    isLocked,
    isOutcomeUnknown: isOutcomeUnknown && isLocked,
  };
}

/** Older records don't tell who has paid. */
export const isPayer = (record: BrelFundingRecord | undefined, account: UserAccount | undefined) =>
  record?.accountAddress === undefined ||
  (account !== undefined && isAddressOf(account, record.accountAddress));
