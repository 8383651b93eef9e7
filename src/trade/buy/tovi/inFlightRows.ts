// Purchases that were paid in the payment token a moment ago, as rows of the histories: what was paid, and the KELV for
// it once the service has sent them.
import { isDOLVIdentifier } from "@/base/config/dolv";
import type { NvtItem } from "@/chain/tokens/tokenClient";
import type { MainChainHistoryRow } from "@/chain/wallet/history/historyRow";
import { normalizeTxId } from "@/chain/wallet/history/inFlightRows";
import type { PayOrderDetails } from "../payOrder";
import { hasCounted, type ToviBuyPaymentRecord, type ToviOrderKey } from "./useToviBuyPaymentStore";

export const IN_FLIGHT_BUY_MS = 3_600_000;

/** The other way of `toviPaymentKey`. */
export function parseInFlightPaymentKey(key: string): ToviOrderKey | undefined {
  const [, networkMode, accountAddress = "", order] = /^([^:]+):(.*):([^:]*)$/.exec(key) ?? [];
  const id = Number(order);
  return networkMode !== undefined && Number.isSafeInteger(id) && id > 0
    ? { networkMode, accountAddress, id }
    : undefined;
}

export type InFlightBuy = ToviOrderKey & { payment: ToviBuyPaymentRecord };

/** Those of one account, young enough to be on their way. */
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

/** `orders`: what the service says of them. Without the token only the KELV show. */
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
    // It never left, or the history has it by now.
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
