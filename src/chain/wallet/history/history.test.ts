import {
  isZeroNetHistoryTx,
  withoutMinedPending,
  historyItemProps,
  type MainChainHistoryRow,
} from "./historyRow";
import { pendingKelvIncomeSubunits, pendingNVTIncomeSubunits } from "./pendingIncome";
import { factsOf } from "./transactionDetail";

const row = (more: Partial<MainChainHistoryRow>): MainChainHistoryRow => ({
  txId: "a",
  blockHeight: 7,
  userSentAmount: "0",
  userReceivedAmount: "0",
  ...more,
});
const token = (operation: string, recvAmount: string, sendAmount = "0") => ({
  nvt: { identifier: "t", operation, recvAmount, sendAmount, unitScale: "100", symbol: "GOLD" },
});

test.each<[string, Partial<MainChainHistoryRow>, string]>([
  [
    "a received amount, cut after four decimals",
    { userReceivedAmount: "123456789" },
    "RECEIVED +12.3456 KELV",
  ],
  ["one sub-unit", { userReceivedAmount: "1" }, "RECEIVED +0.00 KELV"],
  [
    "a payment with change",
    { userSentAmount: "30000000", userReceivedAmount: "5000000" },
    "SENT -2.50 KELV",
  ],
  ["a pending payment", { userSentAmount: "10000000", blockHeight: -1 }, "SENDING -1.00 KELV"],
  [
    "a mining reward with its fee",
    { txType: "coinbase", userReceivedAmount: "10000000", fee: "200000" },
    "COINBASE +1.02 KELV",
  ],
  ["a token transfer", token("transfer", "0", "150"), "SENT -1.5 GOLD"],
  ["a mint", token("mint", "5000000"), "RECEIVED +50,000 GOLD wallet:nvt.minted"],
  ["a burn", token("burn", "0", "100"), "SENT -1 GOLD wallet:nvt.burned"],
  ["a registration", token("registration", "0"), "RECEIVED 0 GOLD wallet:nvt.registered zero"],
  [
    "a pending registration",
    { ...token("registration", "0"), blockHeight: -1 },
    "RECEIVING 0 GOLD",
  ],
  ["a token without a scale", { nvt: { identifier: "t", recvAmount: "12" } }, "RECEIVED +12 "],
])("what a history row shows for %s", (_, more, said) => {
  const { status, amount, unit, titleKey, isZero } = historyItemProps(row(more));
  const own = titleKey.startsWith("common:") ? "" : ` ${titleKey}`;
  expect(`${status} ${amount} ${unit}${own}${isZero ? " zero" : ""}`).toBe(said);
});

test.each<[boolean, string, Partial<MainChainHistoryRow>]>([
  [true, "KELV that came back", { userSentAmount: "5", userReceivedAmount: "5.0" }],
  [true, "no amounts at all", { userSentAmount: undefined, userReceivedAmount: "" }],
  [false, "a mining reward of zero", { txType: "coinbase" }],
  [true, "tokens that came back", token("transfer", "3", "3")],
  [false, "a registration", token("registration", "0")],
  // The KELV amounts of a token transfer are only its fee, so they must not count.
  [false, "tokens sent", { ...token("transfer", "0", "3"), userReceivedAmount: "0" }],
])("isZeroNetHistoryTx is %s for %s", (isNothing, _, more) => {
  expect(isZeroNetHistoryTx(row(more))).toBe(isNothing);
});

test("a mined transaction isn't also listed as pending", () => {
  const pending = row({ blockHeight: -1 });
  const others = [row({ txId: "b", blockHeight: -1 }), row({ ...pending, ...token("mint", "1") })];
  expect(withoutMinedPending([pending, ...others, row({})])).toEqual([...others, row({})]);
});

test("pending income counts each transaction once, and leaves out mined ones", () => {
  const pending = { blockHeight: -1 };
  const rows = [
    row({ ...pending, userReceivedAmount: "9007199254740993" }),
    row({ ...pending, userReceivedAmount: "9007199254740993" }),
    row({ txId: "sent", ...pending, userSentAmount: "7", userReceivedAmount: "2" }),
    row({ txId: "both", ...pending, userReceivedAmount: "100" }),
    row({ txId: "both", userReceivedAmount: "100" }),
    row({ txId: "token", ...pending, ...token("transfer", "250", "50"), userReceivedAmount: "4" }),
    row({ txId: "mint", ...pending, ...token("mint", "1000") }),
  ];
  expect(pendingKelvIncomeSubunits(rows)).toBe("9007199254740993");
  expect(pendingNVTIncomeSubunits(rows)).toBe("200");
});

test("a transaction's details come from the mempool until it's mined, and then from the chain", () => {
  const params = {
    txsId: "a",
    blockHeight: -1,
    amountDisplay: "+1",
    receivedAmount: "1",
    nvt: null,
  };
  const record = { input: [], output: [] };
  const waiting = { ...record, txid: "a", fee: "3" as never };
  const onChain = { ...record, blockHeight: 12 };
  const seen = (...known: [typeof onChain | undefined, typeof waiting | undefined]) => {
    const facts = factsOf(params, ...known);
    return [facts.status, facts.blockHeight, facts.record];
  };
  expect(seen(undefined, undefined)).toEqual(["RECEIVING", -1, undefined]);
  expect(seen(undefined, waiting)).toEqual(["RECEIVING", -1, waiting]);
  expect(seen({ ...onChain, blockHeight: 0 }, waiting)).toEqual(["RECEIVING", -1, waiting]);
  expect(seen(onChain, waiting)).toEqual(["RECEIVED", 12, onChain]);
});
