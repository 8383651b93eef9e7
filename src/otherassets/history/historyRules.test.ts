import type { OtherAssetsHistoryRow } from "../chains/historyRow";
import type { OtherAssetsLocalTx } from "../store/useOtherAssetsLocalTxStore";
import {
  continueEvmBlockWalk,
  continueEvmHistory,
  type EvmHistoryCursor,
  evmHistoryEnd,
  nextEvmHistoryPage,
} from "./evm/evmPaging";
import { assetCaption, historyTexts, amountWithSign } from "./historyTexts";
import {
  mergeLocalOtherAssetsHistory,
  mergeThorchainNativeHistory,
  toLocalOtherAssetsHistoryRow,
} from "./localRows";

const row = (more: Partial<OtherAssetsHistoryRow>): OtherAssetsHistoryRow => ({
  uniqueId: "1",
  txId: "ab",
  blockNum: "",
  from: "me",
  to: "you",
  value: "0",
  transferType: "send",
  asset: "eth",
  network: "ethereum",
  decimal: 18,
  symbol: "ETH",
  ...more,
});

const sent: OtherAssetsLocalTx = {
  txHash: "0xAB",
  networkMode: "MAIN_NET",
  network: "ethereum",
  assetId: "eth",
  assetSymbol: "ETH",
  amount: "1",
  fromAddress: "me",
  toAddress: "you",
  estimatedFee: "",
  nativeSymbol: "ETH",
  timestamp: 1_000,
  gaslessFee: false,
  decimals: 18,
  value: "1",
  status: "pending",
};
const local = (status: OtherAssetsLocalTx["status"]) =>
  toLocalOtherAssetsHistoryRow({ ...sent, status });

test.each<[string, OtherAssetsHistoryRow, string]>([
  ["on an EVM chain", row({}), "common:sent"],
  ["that was received", row({ transferType: "receive" }), "common:received"],
  [
    "on Bitcoin that isn't confirmed",
    row({ network: "bitcoin", status: "PENDING", transferType: "receive" }),
    "common:receiving",
  ],
  [
    "that failed on Solana",
    row({ network: "solana", status: "FAILED" }),
    "otherAssets:transactionDetails.failed struck",
  ],
  [
    "that ran out of energy on Tron",
    row({ network: "tron", status: "OUT_OF_ENERGY" }),
    "otherAssets:transactionDetails.failed struck",
  ],
  ["that succeeded on Tron", row({ network: "tron", status: "success" }), "common:sent"],
  ["that was just sent", local("pending"), "common:sending SENDING"],
  ["that the chain reverted", local("reverted"), "otherAssets:transactions.status.failed FAILED"],
  ["that expired", local("expired"), "otherAssets:transactions.status.expired EXPIRED"],
  ["that was sent and confirmed", local("confirmed"), "common:sent"],
])("the history shows the right title for a transfer %s", (_, transfer, said) => {
  const { titleKey, titleTone, isFailed } = historyTexts(transfer);
  expect([titleKey, titleTone, isFailed && "struck"].filter(Boolean).join(" ")).toBe(said);
});

test.each<[Partial<OtherAssetsHistoryRow>, string, string]>([
  [{ value: "12340000000000" }, "-0.00001", "ETH"],
  [{ value: "0xde0b6b3a7640000", transferType: "receive" }, "+1", "ETH"],
  [
    { value: "1", decimal: 8, network: "bitcoin", asset: "btc", symbol: "BTC" },
    "-0.00000001",
    "BTC",
  ],
  [
    {
      value: "1234500000",
      decimal: 6,
      asset: "usdt-erc20",
      contractAddress: "0x1",
      symbol: "USDT",
    },
    "-1,234.5",
    "USDT-ERC20",
  ],
  [{ value: "x", asset: undefined, contractAddress: "0x2", symbol: "abc" }, "-0", "ABC"],
])("the transfer %j is shown as %s %s", (transfer, amount, caption) => {
  expect([amountWithSign(row(transfer)), assetCaption(row(transfer))]).toEqual([amount, caption]);
});

test("the chain's own rows replace those from the device and from other features", () => {
  const merged = (rows: OtherAssetsHistoryRow[], records = [sent]) =>
    mergeLocalOtherAssetsHistory(rows, records, "MAIN_NET").map(({ uniqueId }) => uniqueId);
  expect(merged([row({ txId: "0xab" })])).toEqual(["1"]);
  expect(merged([row({ txId: "0xab", network: "bnb-smart-chain" })])).toEqual([
    "local:ethereum:0xab",
    "1",
  ]);
  expect(
    merged(
      [],
      [
        { ...sent, networkMode: "TEST_NET_2" },
        { ...sent, network: "tron" },
      ],
    ),
  ).toEqual([]);

  const hash = "ab".repeat(32);
  const paidOut = (id: string, more = {}) =>
    row({ uniqueId: id, txId: hash.toUpperCase(), ...more });
  const further = [paidOut("a"), paidOut("b"), paidOut("c", { network: "solana" })];
  const all = mergeThorchainNativeHistory([row({ txId: `0x${hash}` })], further);
  expect(all.map(({ uniqueId }) => uniqueId)).toEqual(["c", "1"]);
});

const page = (count: number, pageKey = {}) => ({
  transfers: Array.from({ length: count }, (_, index) =>
    row({ blockNum: `0x${(40 - index).toString(16)}` }),
  ),
  pageKey,
});

test("an EVM history is loaded by page keys, then by block number, and ends", () => {
  const first = nextEvmHistoryPage(undefined);
  const onlyReceived = continueEvmHistory(first, page(30, { to: "k" }), 30);
  expect(onlyReceived).toEqual({ cursor: { to: "k", ready: true }, hasMore: true });
  const next = nextEvmHistoryPage(onlyReceived.cursor);
  expect(next).toMatchObject({ skipFrom: true, skipTo: false });
  // The service returns the same key again.
  const block = continueEvmHistory(next, page(30, { to: "k" }), 30);
  expect(block).toMatchObject({ cursor: { block: true }, hasMore: true, oldestBlock: 11 });
  expect(continueEvmHistory(next, page(2, { to: "k" }), 30).hasMore).toBe(false);
  expect(continueEvmBlockWalk(11, page(30).transfers, 30).hasMore).toBe(false);
  expect(continueEvmBlockWalk(41, page(30).transfers, 30).oldestBlock).toBe(11);
  expect(nextEvmHistoryPage({ ready: true } satisfies EvmHistoryCursor).mode).toBe("done");
});

test.each<[EvmHistoryCursor, number]>([
  [{ from: "k", to: "k" }, 40],
  [{ to: "k" }, 10],
  [{ block: true }, 40],
  [{}, 0],
])("an EVM history is complete back to where its first unfinished list ends: %j", (cursor, end) => {
  const transfers = [60, 50, 40, 30, 20, 10].map((time) =>
    row({
      transferType: time < 40 ? "receive" : "send",
      blockTimestamp: new Date(time).toISOString(),
    }),
  );
  expect(evmHistoryEnd({ ready: true, ...cursor }, transfers)).toBe(end);
});
