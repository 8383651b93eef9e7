import type { SwapOrder } from "../relay/order";
import { depositOf } from "./knownDeposit";
import { isPayableAs, paysOwnAccount } from "./payableOrder";

const nothing = { isSaved: false, hasJob: false };

test.each([
  ["nothing", nothing, { state: "none" }],
  [
    "a signed transfer",
    { ...nothing, transfer: { id: "0x1", isSent: false } },
    { state: "open", method: "transfer", txHash: "0x1" },
  ],
  [
    "a transfer that the chain knows",
    { ...nothing, transfer: { id: "0x1", isSent: true } },
    { state: "sent", method: "transfer", txHash: "0x1" },
  ],
  [
    "a token payment whose answer was lost",
    { ...nothing, payment: { txHash: "ab", submitted: false } },
    { state: "open", method: "token", txHash: "ab" },
  ],
  ["the terms of one that was never signed", { ...nothing, payment: {} }, { state: "none" }],
  [
    "a request that has paid, and isn't removed yet",
    { isSaved: true, hasJob: true, note: { txHash: "0x2" } },
    { state: "sent", method: "relay", txHash: "0x2" },
  ],
  [
    "a transfer that only the relay carries on",
    { ...nothing, hasJob: true },
    { state: "open", method: "relay", isSaved: false },
  ],
])("%s tells how the deposit stands", (_, traces, expected) => {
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
  ["as it was shown", {}, true],
  ["with less time left", { remaining_seconds: 5 }, true],
  ["over", { remaining_seconds: 0 }, false],
  ["cancelled", { status: "cancelled" }, false],
  ["paid", { source_tx_hash: "0x1" }, false],
  ["dearer", { amount_in: "11" }, false],
  ["worth less", { amount_out: "8" }, false],
  ["one with a risk fee", { risk_fee: { amount: "1", notice: "repeat_charged" } }, false],
  ["for another address", { deposit_address: "0xe" }, false],
])("an order that is now %s: is it paid?", (_, change, expected) => {
  expect(isPayableAs({ ...order, ...change }, order, Date.now())).toBe(expected);
});

test("only an order that pays the account itself is paid", () => {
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
