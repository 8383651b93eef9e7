// Recent purchases that were paid in the payment token, as history rows: the payment, and the KELV once the service has
// sent it.
import { isDOLVIdentifier } from "@/base/config/dolv";
import type { NvtItem } from "@/chain/tokens/tokenClient";
import type { MainChainHistoryRow } from "@/chain/wallet/history/historyRow";
import { normalizeTxId } from "@/chain/wallet/history/inFlightRows";
import type { PayOrderDetails } from "../payOrder";
import { hasCounted, type ToviBuyPaymentRecord, type ToviOrderKey } from "./useToviBuyPaymentStore";

export const IN_FLIGHT_BUY_MS = 3_600_000;

/** The reverse of `toviPaymentKey`. */
export function parseInFlightPaymentKey(key: string): ToviOrderKey | undefined {
  const [, networkMode, accountAddress = "", order] = /^([^:]+):(.*):([^:]*)$/.exec(key) ?? [];
  const id = Number(order);
  return networkMode !== undefined && Number.isSafeInteger(id) && id > 0
    ? { networkMode, accountAddress, id }
    : undefined;
}

export type InFlightBuy = ToviOrderKey & { payment: ToviBuyPaymentRecord };

/** One account's purchases that are recent enough to still be in flight. */
export const inFlightBuysOf = (
  payments: Readonly<Record<string, ToviBuyPaymentRecord>>,
  owner: Pick<ToviOrderKey, "networkMode" | "accountAddress">,
  now: number,
): InFlightBuy[] =>
  Object.entries(payments).flatMap(([key, payment]) => {
    const order = parseInFlightPaymentKey(key);
    const isMatch =
      order?.networkMode === owner.networkMode && order.accountAddress === owner.accountAddress;
    const isRecent = payment.txHash !== "" && now - payment.recordedAt < IN_FLIGHT_BUY_MS;
    return isMatch && isRecent ? [{ ...order, payment }] : [];
  });

export const hasFailed = (order: PayOrderDetails | undefined): boolean =>
  ["failed", "expired", "exhausted"].includes(order?.latestStatus ?? "");

/** `orders` are as the service last reported them. Without `token`, only the KELV shows up. */
export function buildInFlightBuyTransfers(
  buys: readonly InFlightBuy[],
  orders: readonly (PayOrderDetails | undefined)[],
  token: NvtItem | undefined,
): MainChainHistoryRow[] {
  const known = new Set<string>([""]);
  const rows: MainChainHistoryRow[] = [];
  const add = (
    hash: string | undefined,
    recordedAt: number,
    more: Partial<MainChainHistoryRow>,
  ) => {
    const txId = normalizeTxId(hash);
    if (known.has(txId)) return;
    known.add(txId);
    rows.push({
      txId,
      txType: "transfer",
      blockHeight: -1,
      timestamp: recordedAt,
      userSentAmount: "0",
      userReceivedAmount: "0",
      ...more,
    });
  };
  for (const { id, payment } of buys) {
    const { txHash, amountSubUnit, recordedAt } = payment;
    const order = orders.find((one) => one?.id === id);
    // If an order failed before its payment was counted, either the payment was never sent or the history already lists
    // it.
    const filled = order?.paymentIntentCryptoFilledAmount ?? "0";
    if (hasFailed(order) && !hasCounted(payment, filled)) continue;
    if (token) {
      const { identifier, symbol, unitScale } = token;
      const part = { identifier, symbol, unitScale, sendAmount: amountSubUnit, recvAmount: "0" };
      add(txHash, recordedAt, { nvt: { ...part, operation: "transfer" } });
    }
    const { txHash: payout, totalAmount = "0" } = order ?? {};
    if (BigInt(totalAmount) > 0n) add(payout, recordedAt, { userReceivedAmount: totalAmount });
  }
  return rows;
}

export const dolvOf = (tokens: readonly NvtItem[] | undefined): NvtItem | undefined =>
  tokens?.find(({ identifier }) => isDOLVIdentifier(identifier));
