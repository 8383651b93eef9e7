import type { NvtItem } from "@/chain/tokens/tokenClient";
import { buildInFlightBuyTransfers } from "./inFlightRows";

const payment = { txHash: "0xAB", amountSubUnit: "500", filledAmountSubUnit: "0", recordedAt: 1 };
const buy = { id: 7, networkMode: "MAIN_NET", accountAddress: "kel1", payment };
const token = { identifier: "ab", symbol: "TOVI", unitScale: "100" } as NvtItem;

test.each([
  ["whose order nobody has read yet", undefined, ["ab"]],
  ["that the service has yet to count", { latestStatus: "pending_payment" }, ["ab"]],
  ["that never left, of an order that ran out", { latestStatus: "expired" }, []],
  [
    "that was counted, of an order without stock",
    { latestStatus: "exhausted", paymentIntentCryptoFilledAmount: "500" },
    ["ab"],
  ],
  [
    "that has brought its coins",
    { latestStatus: "completed", txHash: "cd", totalAmount: "9" },
    ["ab", "cd"],
  ],
])("the home shows a payment %s as it is", (_, order, rows) => {
  const orders = [order && { id: 7, currencyCode: "AS1", ...order }];
  expect(buildInFlightBuyTransfers([buy], orders, token).map(({ txId }) => txId)).toEqual(rows);
});
