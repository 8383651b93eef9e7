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
const kelv = { orderId: "kelv-1", direction: "KELV_TO_WKELV" } as const;

test("a deposit's memo has a set header, and leaves out what is unknown", () => {
  const memo = createBridgeMemo({ from: "a", to: "b", value: "0.01" });
  expect(memo.startsWith("ABABnAvm//97")).toBe(true);
  const json = new TextDecoder().decode(base64ToBytes(memo).slice(8));
  expect(json).toBe('{"protocol":"Norvane","action":"deposit","from":"a","to":"b","value":"0.01"}');
});

test.each([
  ["all that there is besides the fee", "KELV_TO_WKELV", "99.98", "99.98", true],
  ["more than that", "KELV_TO_WKELV", "99.9800001", "99.98", false],
  ["while the balance is unknown", "KELV_TO_WKELV", "50", undefined, false],
  ["too little", "KELV_TO_WKELV", "0.001", "99.98", false],
  ["nothing", "KELV_TO_WKELV", "", "99.98", false],
  ["wrapped coins, which are paid later", "WKELV_TO_KELV", "5000", undefined, true],
] as const)(
  "whether an order may be made of an amount: %s",
  (_, direction, amount, available, may) => {
    expect(checkAmount({ direction, amount }, { available, fee: "0.02" }).mayOrder).toBe(may);
  },
);

test("the fee is paid from the same KELV, and comes on top", () => {
  const terms = { available: availableKelv({ txMaxSpendable: "1000000000" }, "0.02"), fee: "0.02" };
  expect(terms.available).toBe("99.98");
  expect(availableKelv({ availableBalance: "100000" }, "0.02")).toBe("0");
  const totalOf = (direction: "KELV_TO_WKELV" | "WKELV_TO_KELV") =>
    checkAmount({ direction, amount: "10" }, terms).total;
  expect([totalOf("KELV_TO_WKELV"), totalOf("WKELV_TO_KELV")]).toEqual(["10.02", "10"]);
  // Digits may follow the point in the field, but not in the order.
  const open = checkAmount({ direction: "WKELV_TO_KELV", amount: "2." }, terms);
  expect(open).toMatchObject({ amount: "2", total: "2" });
});

test.each([
  ["inside its window", {}, 999_999, true],
  ["after its window", {}, 1_000_000, false],
  ["a large one, which has a day", { amount: "500000" }, 86_399_999, true],
  ["with a deposit", { depositTxHash: "0x1" }, 0, false],
  ["on its way at the bridge", { status: "burning" }, 0, false],
  ["in KELV, at any age", kelv, 10 ** 12, true],
] as const)("an order can be paid: %s", (_, part, now, may) => {
  expect(mayContinue(order(part), false, now)).toBe(may);
  expect(mayContinue(order(part), true, now)).toBe(false);
});

test("an order can be cancelled on the chain, until it is paid out", () => {
  expect(["pending", "burning", "failed"].every((status) => mayCancel(order({ status })))).toBe(
    true,
  );
  expect(["released", "complete"].some((status) => mayCancel(order({ status })))).toBe(false);
  expect(mayCancel(order(kelv))).toBe(false);
});

test("steps that are done", () => {
  const done = [0, 6, 7, 3, 4, 99].map((status) =>
    stepsDone(order({ status: contractStatusToOrderStatus(status) })),
  );
  expect(done).toEqual([1, 3, 4, 5, 1, 1]);
  expect(stepsDone(order({ depositTxHash: "0x1" }))).toBe(2);
});

test("the newest 50 orders stay, each known by number, wallet and network", async () => {
  await useBridgeOrdersStore.persist.whenLoaded();
  const store = useBridgeOrdersStore.getState();
  for (let id = 0; id < 51; id += 1) store.addOrder(order({ orderId: String(id) }));
  expect(useBridgeOrdersStore.getState().orders).toHaveLength(50);
  store.markDepositSent("50", "0xaB", "MAIN_NET", "0x1");
  store.updateOrderStatus("49", "0xab", "TEST_NET_2", "complete");
  const [newest, next] = store.getOrdersByAccount("0xAB", "MAIN_NET");
  expect(newest).toMatchObject({ status: "pending", depositTxHash: "0x1" });
  expect(next).toMatchObject({ status: "pending" });
  store.clearOrders("0xab", "MAIN_NET");
  expect(useBridgeOrdersStore.getState().orders).toEqual([]);
});
