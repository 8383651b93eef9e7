// One transfer on the main chain can pay out several of a user's swaps. The history then shows a row for each, so that
// every swap has its own payout.
import { normalizeAddressCase } from "@/base/addresses/evmAddress";
import { normalizeTxId } from "@/chain/wallet/history/inFlightRows";
import { swapCreatedAtMs, type SwapOrder } from "./order";

export type PayoutIndex = ReadonlyMap<string, readonly SwapOrder[]>;

export const normalizeSwapTxHash = normalizeTxId;

/** Completed buys by the transaction that paid them out, oldest first. */
export function indexCompletedBuyPayouts(orders: Iterable<SwapOrder>): PayoutIndex {
  const index = new Map<string, SwapOrder[]>();
  for (const order of orders) {
    const hash = normalizeSwapTxHash(order.target_tx_hash);
    if (order.direction !== "buy_nvt" || order.status !== "completed" || !hash) continue;
    const others = index.get(hash);
    if (others) others.push(order);
    else index.set(hash, [order]);
  }
  for (const paid of index.values()) {
    paid.sort(
      (a, b) =>
        swapCreatedAtMs(a) - swapCreatedAtMs(b) ||
        (a.swap_id < b.swap_id ? -1 : Number(a.swap_id > b.swap_id)),
    );
  }
  return index;
}

export const matchingPayoutOrders = (
  index: PayoutIndex,
  txId: string,
  identifier: string | undefined,
): readonly SwapOrder[] =>
  (identifier &&
    index.get(normalizeSwapTxHash(txId))?.filter((order) => order.nvt_identifier === identifier)) ||
  [];

const parseAmount = (amount: string | undefined): bigint | undefined => {
  if (!amount) return 0n;
  return /^-?\d+$/.test(amount) ? BigInt(amount) : undefined;
};

/** The net amount received, in sub-units. Undefined if an amount can't be read. */
export function payoutIncomeSubunits(
  recvAmount: string | undefined,
  sendAmount: string | undefined,
): bigint | undefined {
  const [received, sent] = [parseAmount(recvAmount), parseAmount(sendAmount)];
  if (received === undefined || sent === undefined) return undefined;
  return received > sent ? received - sent : 0n;
}

/** Undefined if an amount can't be read. */
const sumOf = (paid: readonly SwapOrder[]): bigint | undefined =>
  paid
    .map(({ amount_out }) => parseAmount(amount_out))
    .reduce(
      (sum, amount) => (sum === undefined || amount === undefined ? undefined : sum + amount),
      0n,
    );

type TokenPart = {
  identifier?: string;
  operation?: string;
  recvAmount?: string;
  sendAmount?: string;
};

/**
 * Splits a transfer that pays out several swaps into one row per swap, if their amounts add up to the transfer's. All
 * other rows stay the same objects, and so does the list if nothing is split.
 */
export function expandSwapPayoutTransactions<Row>({
  transactions,
  historyReady,
  ordersByHash,
  txId,
  nvt,
  withSplit,
}: {
  transactions: readonly Row[];
  historyReady: boolean;
  ordersByHash: PayoutIndex;
  txId: (row: Row) => string;
  nvt: (row: Row) => TokenPart | undefined;
  withSplit: (row: Row, amount: string, swapId: string) => Row;
}): readonly Row[] {
  if (!historyReady || ordersByHash.size === 0) return transactions;
  const split = (row: Row): Row[] | undefined => {
    const token = nvt(row);
    if (token?.operation !== "transfer") return undefined;
    const paid = matchingPayoutOrders(ordersByHash, txId(row), token.identifier);
    if (paid.length < 2) return undefined;
    const income = payoutIncomeSubunits(token.recvAmount, token.sendAmount);
    if (!income || income !== sumOf(paid)) return undefined;
    return paid.map((order) => withSplit(row, order.amount_out ?? "0", order.swap_id));
  };
  let hasSplit = false;
  const rows = transactions.flatMap((row) => {
    const parts = split(row);
    hasSplit ||= parts !== undefined;
    return parts ?? [row];
  });
  return hasSplit ? rows : transactions;
}

export function orderBelongsToSwapAccount(
  { recipient_address: recipient, user_evm_address: wallet }: SwapOrder,
  shortAddress: string,
  walletAddresses: readonly string[],
): boolean {
  if (shortAddress !== "" && recipient === shortAddress) return true;
  return (
    !!wallet &&
    walletAddresses.some(
      (address) => address && normalizeAddressCase(address) === normalizeAddressCase(wallet),
    )
  );
}
