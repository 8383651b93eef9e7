import type { SwapOrder } from "../relay/order";
import { depositOf } from "./knownDeposit";
import { isPayableAs, paysOwnAccount } from "./payableOrder";

const nothing = { isSaved: false, hasJob: false };

test.each([
  ["no traces", nothing, { state: "none" }],
  [
    "a signed transfer",
    { ...nothing, transfer: { id: "0x1", isSent: false } },
    { state: "unknown", method: "transfer", txHash: "0x1" },
  ],
  [
    "a transfer that the chain knows",
    { ...nothing, transfer: { id: "0x1", isSent: true } },
    { state: "sent", method: "transfer", txHash: "0x1" },
  ],
  [
    "a token payment whose response was lost",
    { ...nothing, payment: { txHash: "ab", submitted: false } },
    { state: "unknown", method: "token", txHash: "ab" },
  ],
  ["the terms of a payment that was never signed", { ...nothing, payment: {} }, { state: "none" }],
  [
    "a request that has paid but hasn't been removed yet",
    { isSaved: true, hasJob: true, note: { txHash: "0x2" } },
    { state: "sent", method: "relay", txHash: "0x2" },
  ],
  [
    "a relay job without a saved request",
    { ...nothing, hasJob: true },
    { state: "unknown", method: "relay", isSaved: false },
  ],
])("the wallet determines the right state for a deposit with %s", (_, traces, expected) => {
  expect(depositOf(traces)).toEqual(expected);
});

const order: SwapOrder = {
  swap_id: "a",
  direction: "buy_nvt",
  status: "pending",
  chain: "bsc",
  token: "usdt",
  amount_in: "10",
  amount_out: "9",
  deposit_address: "0xd",
  recipient_address: "kel1",
  remaining_seconds: 60,
};

test.each([
  ["unchanged", {}, true],
  ["less time left", { remaining_seconds: 5 }, true],
  ["expired", { remaining_seconds: 0 }, false],
  ["canceled", { status: "cancelled" }, false],
  ["already paid", { source_tx_hash: "0x1" }, false],
  ["a higher price", { amount_in: "11" }, false],
  ["a lower payout", { amount_out: "8" }, false],
  ["a risk fee", { risk_fee: { amount: "1", notice: "repeat_charged" } }, false],
  ["another deposit address", { deposit_address: "0xe" }, false],
])(
  "an order can only be paid while it's open, and only on the terms shown: %s",
  (_, change, expected) => {
    expect(isPayableAs({ ...order, ...change }, order, Date.now())).toBe(expected);
  },
);

test("a payout counts as the payer's own if the address matches, ignoring case on EVM chains only", () => {
  const own = { accountAddress: "kel1", wallet: "0xAb" };
  expect(paysOwnAccount(order, own)).toBe(true);
  expect(paysOwnAccount({ ...order, recipient_address: "KEL1" }, own)).toBe(false);
  const sell: SwapOrder = { ...order, direction: "sell_nvt", recipient_address: "0xaB" };
  expect(paysOwnAccount(sell, own)).toBe(true);
  expect(paysOwnAccount({ ...sell, recipient_address: "TAb" }, { ...own, wallet: "Tab" })).toBe(
    false,
  );
  expect(
    paysOwnAccount({ ...order, recipient_address: undefined }, { ...own, accountAddress: "" }),
  ).toBe(false);
});
