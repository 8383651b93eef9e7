/*
 * Checks which orders become received payments, and with what amounts, by varying one completed
 * sale.
 */
import type { ThorchainOrder } from "../relay/thorchainOrder";
import { thorchainNativeReceiveRows } from "./receiveRows";

/**
 * The first leg is empty, so the row must come from the last one. Its amount is 1.5 coins in units
 * of 10^-8, which becomes 1.5 × 10^18 at 18 decimals.
 */
const sale: ThorchainOrder = {
  id: "o1",
  kind: "tovi_sell",
  status: "completed",
  coin_chain: "ethereum",
  coin_address: "0xAB",
  created_at: "2026-05-01T00:00:00Z",
  status_at: { completed: "2026-05-02T00:00:00Z" },
  legs: { thorchain: [{}, { out_tx_hash: " 0xFF ", out_amount_1e8: "150000000" }] },
};
const rows = (change: Partial<ThorchainOrder> = {}) =>
  thorchainNativeReceiveRows([{ ...sale, ...change }], ["0xab", "Tron1"]);

test("a payout is listed as a received payment, in the coin's base units", () => {
  expect(rows()).toMatchObject([
    {
      uniqueId: "thorchain:o1:0xff:receive",
      txId: "0xFF",
      blockTimestamp: "2026-05-02T00:00:00Z",
      to: "0xAB",
      value: "1500000000000000000",
      asset: "eth",
      network: "ethereum",
      symbol: "ETH",
    },
  ]);
});

test("payouts and refunds are only listed if they were made and belong to the account", () => {
  // The refund amount is empty, so the amount paid in stands in for it. The payout hash "cd" must
  // be ignored for a purchase.
  const refund = { refund_tx_hash: "ab", refund_amount_1e8: "", out_tx_hash: "cd" };
  const purchase = {
    kind: "tovi_buy",
    coin_chain: "tron",
    coin_address: "Tron1",
    amount_in: "7000000",
    legs: { thorchain: [refund] },
  };
  expect(rows(purchase)).toMatchObject([{ txId: "ab", value: "7000000", asset: "trx" }]);
  // Unlike the Ethereum address above, a Tron address must match in case too.
  expect(rows({ ...purchase, coin_address: "tron1" })).toEqual([]);
  expect(rows({ ...purchase, amount_in: "0" })).toEqual([]);
  expect(rows({ legs: { thorchain: [{ out_amount_1e8: "1" }] } })).toEqual([]);
});
