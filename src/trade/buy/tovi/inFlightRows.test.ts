import type { NvtItem } from "@/chain/tokens/tokenClient";
import { buildInFlightBuyTransfers } from "./inFlightRows";

const payment = { txHash: "0xAB", amountSubUnit: "500", filledAmountSubUnit: "0", recordedAt: 1 };
const buy = { id: 7, networkMode: "MAIN_NET", accountAddress: "kel1", payment };
const token = { identifier: "ab", symbol: "TOVI", unitScale: "100" } as NvtItem;

test.each([
  ["a payment whose order hasn't been fetched yet", undefined, ["ab"]],
  ["a payment that the service hasn't counted yet", { latestStatus: "pending_payment" }, ["ab"]],
  ["no uncounted payment for an expired order", { latestStatus: "expired" }, []],
  [
    "a counted payment for an order that ran out of stock",
    { latestStatus: "exhausted", paymentIntentCryptoFilledAmount: "500" },
    ["ab"],
  ],
  [
    "a payment and the coins that were sent for it",
    { latestStatus: "completed", txHash: "cd", totalAmount: "9" },
    ["ab", "cd"],
  ],
])("the history shows %s", (_, order, rows) => {
  const orders = [order && { id: 7, currencyCode: "AS1", ...order }];
  expect(buildInFlightBuyTransfers([buy], orders, token).map(({ txId }) => txId)).toEqual(rows);
});
