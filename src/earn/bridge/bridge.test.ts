/*
 * Checks the bridge's rules that need no node: the memo, the form's amounts, what an order's
 * status and age allow, and the order store. Most tests start from the `order` helper's pending
 * WKELV_TO_KELV order, created at time 0, and change only the fields that matter. Times passed to
 * `mayContinue` therefore equal the order's age in milliseconds.
 */
import { base64ToBytes } from "@/base/encoding/base64";
import { createBridgeMemo } from "./bridgeMemo";
import { availableKelv, checkAmount } from "./newOrder";
import {
  type BridgeOrderRecord,
  contractStatusToOrderStatus,
  mayCancel,
  mayContinue,
  stepsDone,
} from "./order";
import { useBridgeOrdersStore } from "./useBridgeOrdersStore";

const order = (changes: Partial<BridgeOrderRecord>): BridgeOrderRecord => ({
  orderId: "7",
  direction: "WKELV_TO_KELV",
  amount: "100",
  depositAddress: "0xd",
  norvaneAddress: "kel1",
  vexaAddress: "0xAb",
  networkMode: "MAIN_NET",
  createdAt: 0,
  txHash: "",
  status: "pending",
  statusUpdatedAt: 0,
  ...changes,
});
/**
 * Spread over the default order, this turns it into one that is paid in KELV.
 */
const kelv = { orderId: "kelv-1", direction: "KELV_TO_WKELV" } as const;

test("a deposit's memo has a fixed header and leaves out unknown fields", () => {
  const memo = createBridgeMemo({ from: "a", to: "b", value: "0.01" });
  // The header has 8 bytes, but base64 encodes groups of 3. The first 6 bytes give "ABABnAvm", and
  // the last two share "//97" with the JSON's opening brace.
  expect(memo.startsWith("ABABnAvm//97")).toBe(true);
  const json = new TextDecoder().decode(base64ToBytes(memo).slice(8));
  // `recipient` wasn't given, and `JSON.stringify` skips undefined values, so the key is missing
  // altogether.
  expect(json).toBe('{"protocol":"Norvane","action":"deposit","from":"a","to":"b","value":"0.01"}');
});

test.each([
  ["with everything that's left after the fee", "KELV_TO_WKELV", "99.98", "99.98", true],
  ["with more than what's left after the fee", "KELV_TO_WKELV", "99.9800001", "99.98", false],
  ["while the balance is unknown", "KELV_TO_WKELV", "50", undefined, false],
  ["with too little", "KELV_TO_WKELV", "0.001", "99.98", false],
  ["without an amount", "KELV_TO_WKELV", "", "99.98", false],
  ["with WKELV, whose balance is checked later", "WKELV_TO_KELV", "5000", undefined, true],
] as const)(
  "the form knows whether an order can be created %s",
  (_, direction, amount, available, may) => {
    expect(checkAmount({ direction, amount }, { available, fee: "0.02" }).mayOrder).toBe(may);
  },
);

test("the fee is paid from the same KELV balance and added to the total", () => {
  // The balance is in base units and the fee in coins: 1000000000 units are 100 KELV, which leaves
  // 99.98 after the fee of 0.02.
  const terms = { available: availableKelv({ txMaxSpendable: "1000000000" }, "0.02"), fee: "0.02" };
  expect(terms.available).toBe("99.98");
  // 100000 units are 0.01 KELV, less than the fee, so the result stops at zero instead of going
  // negative.
  expect(availableKelv({ availableBalance: "100000" }, "0.02")).toBe("0");
  const totalOf = (direction: "KELV_TO_WKELV" | "WKELV_TO_KELV") =>
    checkAmount({ direction, amount: "10" }, terms).total;
  // Only an order paid in KELV adds the fee to its total: 10 + 0.02 = 10.02. The WKELV total stays
  // at 10.
  expect([totalOf("KELV_TO_WKELV"), totalOf("WKELV_TO_KELV")]).toEqual(["10.02", "10"]);
  // What the user types may end in a decimal point, but the order's amount must not.
  const open = checkAmount({ direction: "WKELV_TO_KELV", amount: "2." }, terms);
  expect(open).toMatchObject({ amount: "2", total: "2" });
});

// The deadline itself is already too late: the order for 100 can be paid at 999,999 ms but not at
// 1,000,000 ms. An order for 500000 is still payable one millisecond before a full day has passed.
test.each([
  ["before its deadline", {}, 999_999, true],
  ["at its deadline", {}, 1_000_000, false],
  ["within a day if it's large", { amount: "500000" }, 86_399_999, true],
  ["after its deposit was sent", { depositTxHash: "0x1" }, 0, false],
  ["while the bridge is processing it", { status: "burning" }, 0, false],
  ["at any age if it's paid in KELV", kelv, 10 ** 12, true],
] as const)("the wallet knows whether an order can still be paid %s", (_, part, now, may) => {
  expect(mayContinue(order(part), false, now)).toBe(may);
  // With `true` as the second argument, no order can be paid, not even one that passed the check
  // above.
  expect(mayContinue(order(part), true, now)).toBe(false);
});

test("an order on the layer-2 chain can be canceled until it's paid out", () => {
  expect(["pending", "burning", "failed"].every((status) => mayCancel(order({ status })))).toBe(
    true,
  );
  expect(["released", "complete"].some((status) => mayCancel(order({ status })))).toBe(false);
  expect(mayCancel(order(kelv))).toBe(false);
});

test("an order's status says how many of its steps are done", () => {
  // These are the contract's numeric statuses, which don't follow the order of the steps: 6 stands
  // for three steps done and 3 for all five. An unknown number such as 99 counts as one step, like
  // a new order.
  const done = [0, 6, 7, 3, 4, 99].map((status) =>
    stepsDone(order({ status: contractStatusToOrderStatus(status) })),
  );
  expect(done).toEqual([1, 3, 4, 5, 1, 1]);
  // The status is still pending here, so the deposit's hash alone adds the second step.
  expect(stepsDone(order({ depositTxHash: "0x1" }))).toBe(2);
});

test("the store keeps the newest 50 orders, tells networks apart, and ignores the case of wallet addresses", async () => {
  await useBridgeOrdersStore.persist.whenLoaded();
  const store = useBridgeOrdersStore.getState();
  // Adds orders 0 to 50, one more than the store keeps, so the oldest one is dropped.
  for (let id = 0; id < 51; id += 1) store.addOrder(order({ orderId: String(id) }));
  expect(useBridgeOrdersStore.getState().orders).toHaveLength(50);
  store.markDepositSent("50", "0xaB", "MAIN_NET", "0x1");
  // Order 49 belongs to the main network, so this update for another network must leave it
  // pending.
  store.updateOrderStatus("49", "0xab", "TEST_NET_2", "complete");
  const [newest, next] = store.getOrdersByAccount("0xAB", "MAIN_NET");
  expect(newest).toMatchObject({ status: "pending", depositTxHash: "0x1" });
  expect(next).toMatchObject({ status: "pending" });
  store.clearOrders("0xab", "MAIN_NET");
  expect(useBridgeOrdersStore.getState().orders).toEqual([]);
});
