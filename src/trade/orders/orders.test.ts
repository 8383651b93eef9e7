import type { Translate } from "@/i18n/keys";
import type { SwapOrder } from "@/swap/relay/order";
import type { ThorchainOrder } from "@/swap/thorchain/relay/thorchainOrder";
import type { PayOrderDetails } from "../buy/payOrder";
import { isSoldOnLayer2, resolveBuyAsset, swapOrderAmounts } from "./orderAmounts";
import { buyItem, mergeOrderItems, swapItem, thorchainItem } from "./orderItem";
import { mainChainExplorerUrl } from "./orderLinks";
import {
  matchesStatusFilter,
  orderStatusLabel,
  orderStatusTone,
  statusGroupOf,
} from "./orderStatus";
import { swapSteps } from "./orderSteps";
import { swapView, thorchainView, type ViewContext } from "./orderViews";
import { sourcesState, type OrderSource } from "./useMergedOrders";

const swap = (members: Partial<SwapOrder> = {}): SwapOrder => ({
  swap_id: "s",
  direction: "buy_nvt",
  status: "pending",
  chain: "ethereum",
  token: "usdt",
  ...members,
});
const purchase = (latestStatus: string, members: Partial<PayOrderDetails> = {}) => ({
  id: 1,
  currencyCode: "AS1",
  latestStatus,
  ...members,
});
const viaThorchain = (status: string, members: Partial<ThorchainOrder> = {}): ThorchainOrder => ({
  id: "t",
  kind: "tovi_buy",
  status,
  coin_chain: "ethereum",
  ...members,
});

const neverSent = { gasless: { status: "failed" } };
const paid = { legs: { thorchain: [{ deposit_tx_hash: "0x1" }] } };

test.each([
  ["a swap under way", swapItem(swap({ status: "send_failed" })), "inProgress", "blue"],
  ["a swap in a status of later days", swapItem(swap({ status: "new" })), "inProgress", "blue"],
  ["a swap that was given back", swapItem(swap({ status: "refunded" })), "failed", "red"],
  ["a swap that ran out", swapItem(swap({ status: "expired" })), "failed", "grey"],
  ["a deposit that never left", swapItem(swap(neverSent)), "failed", "red"],
  ["a purchase under way", buyItem(purchase("direct_delivery_claimed")), "inProgress", "blue"],
  ["a purchase in a status of later days", buyItem(purchase("new")), undefined, "blue"],
  ["a purchase without stock", buyItem(purchase("exhausted")), "failed", "red"],
  ["a purchase that ran out", buyItem(purchase("expired")), "failed", "grey"],
  ["returned Tovi", thorchainItem(viaThorchain("tovi_restored")), "completed", "green"],
  ["returned coins", thorchainItem(viaThorchain("coin_refunded")), "failed", "red"],
  ["a cancelled order", thorchainItem(viaThorchain("cancelled")), "failed", "grey"],
])("%s is found and coloured by how it stands", (_, item, group, color) => {
  const colors: Record<string, string> = {
    [orderStatusTone(swapItem(swap({ status: "sending" })), true).color]: "blue",
    [orderStatusTone(swapItem(swap({ status: "completed" })), true).color]: "green",
    [orderStatusTone(swapItem(swap({ status: "refunded" })), true).color]: "red",
    [orderStatusTone(swapItem(swap({ status: "expired" })), true).color]: "grey",
  };
  expect(statusGroupOf(item)).toBe(group);
  expect(matchesStatusFilter(item, "all")).toBe(true);
  expect(colors[orderStatusTone(item, true).color]).toBe(color);
});

test.each([
  [swapItem(swap(neverSent)), { key: "trade:orders.status.failed" }],
  [swapItem(swap({ status: "new" })), { text: "new" }],
  [buyItem(purchase("pending_delivery")), { key: "trade:orders.status.pending_delivery" }],
  [
    thorchainItem(viaThorchain("awaiting_coin_deposit", paid)),
    { key: "trade:orders.status.swap_pending" },
  ],
])("a status is told in the words of its kind", (item, label) => {
  expect(orderStatusLabel(item)).toEqual(label);
});

test("the newest order comes first, and of one moment the swap; without a time it is the last", () => {
  const at = "2026-01-02T00:00:00Z";
  const items = mergeOrderItems(
    [swap({ created_at: "?" }), swap({ swap_id: "s2", created_at: at })],
    [viaThorchain("created", { created_at: "2026-01-03T00:00:00Z" })],
    [purchase("completed", { createdAt: at })],
  );
  expect(items.map(({ key }) => key)).toEqual(["thorchain:t", "swap:s2", "buy:1", "swap:s"]);
});

test("an amount whose decimals nobody knows is a dash, and the other ones still show", () => {
  const order = swap({ direction: "sell_nvt", amount_in: "150", amount_out: "99" });
  expect(swapOrderAmounts(order, "TOVI", 2, undefined)).toMatchObject({
    payText: "1.5 TOVI",
    receiveText: "—",
    feeText: "0 TOVI",
    pairLabel: "USDT-ERC20",
  });
});

test("the code of a tier that is gone still tells what was bought", () => {
  const assets = ["KELV", "DORU"].map((id) => ({ id, symbol: id, decimals: 7 }));
  const sold = { assets, assetIdByCode: { AS1: "DORU" } };
  const idOf = (code: string) => resolveBuyAsset(sold, code)?.id;
  expect(["AS1", "AS2", "VD81", "X"].map(idOf)).toEqual(["DORU", "KELV", "DORU", undefined]);
  expect(isSoldOnLayer2({ assets: [], assetIdByCode: {} }, "VD81")).toBe(true);
});

const t = ((key: string) => key) as Translate;
test.each<[string, Partial<SwapOrder>, string[] | undefined]>([
  ["nothing seen", {}, ["done", "current", "todo", "todo"]],
  [
    "the deposit counts its confirmations",
    { status: "deposit_detected", source_tx_hash: "0x1", source_confirms: 2 },
    ["done", "done", "current", "todo"],
  ],
  ["the payout", { status: "sending", source_tx_hash: "0x1" }, ["done", "done", "done", "current"]],
  ["an end", { status: "refunded" }, undefined],
  ["a deposit that never left", neverSent, undefined],
])("the steps of a swap: %s", (_, members, states) => {
  const order = swap(members);
  const steps = swapSteps(order, 6, swapOrderAmounts(order, "TOVI", 2, 6), t);
  expect(steps?.map(({ state }) => state)).toEqual(states);
});

const context: ViewContext = {
  t,
  networkMode: "MAIN_NET",
  explorer: "https://e",
  terms: {
    tokens: [{ identifier: "id", symbol: "TOVI", decimals: 2 }],
    stablecoins: [{ chain: "ethereum", symbol: "USDT", decimals: 6 }],
    metadata: {},
    catalogue: { assets: [], paymentCurrencies: [], assetIdByCode: {} },
    dolv: { identifier: "id", symbol: "TOVI", decimals: 2 },
  },
};

test("a swap whose fee was paid in the stablecoin tells what was taken in all", () => {
  const order = swap({
    nvt_identifier: "id",
    status: "completed",
    amount_in: "20000000",
    amount_out: "1950",
    gasless: { fee: "500000", total_amount: "20500000" },
    risk_fee: { amount: "100", rate_bps: 125, level: "low", notice: "first_time_waived" },
    recipient_address: "kel1",
  });
  const { payText, receiveText, steps, rows, explorerUrl } = swapView({ order }, context);
  expect([payText, receiveText, steps]).toEqual(["20.5 USDT", "19.5 TOVI", undefined]);
  expect(explorerUrl).toBe("https://e/address/kel1");
  const rowOf = (name: string) => rows.find(({ label }) => label === `trade:detail.${name}`);
  expect(rowOf("usdtGasFee")?.value).toBe("0.5 USDT");
  expect(rowOf("totalDeducted")?.value).toBe("20.5 USDT");
  expect(rowOf("riskFee")).toMatchObject({
    struckText: "1 USDT",
    value: "· 1.25% · otherAssets:swap.riskLevel.low",
  });
});

test("a Thorchain order tells the transactions of its last attempt, and leads to its payout", () => {
  const order = viaThorchain("cancelled", {
    kind: "tovi_sell",
    status_at: { cancelled: "2026-01-02T03:04:00" },
    coin_address: "0xme",
    legs: {
      nvt: { source_tx_hash: "paid" },
      thorchain: [{ out_tx_hash: "old" }, { refund_tx_hash: "back" }],
    },
  });
  const { rows, explorerUrl } = thorchainView(order, context);
  expect(rows.map(({ label, value }) => `${label.split(".").at(-1)} ${value}`)).toEqual([
    "orderId t",
    "created —",
    "cancelled 02 Jan 2026 03:04",
    "type trade:detail.typeSwapSell",
    "youPay 0 TOVI",
    "youReceive —",
    "receiveTo 0xme",
    "depositTx paid",
    "refundTx back",
  ]);
  expect(explorerUrl).toMatch(/back$/);
});

test("the page of a payout, or of the account as long as there is none", () => {
  expect(mainChainExplorerUrl("https://e", "0Xab", "kel1")).toBe("https://e/tx/0xab");
  expect(mainChainExplorerUrl("https://e", undefined, "kel1")).toBe("https://e/address/kel1");
  expect(mainChainExplorerUrl("https://e", undefined, undefined)).toBeUndefined();
});

const source = (members: Partial<OrderSource>): OrderSource => ({
  data: [],
  isError: false,
  errorUpdateCount: 0,
  fetchStatus: "idle",
  refetch: () => Promise.resolve(),
  ...members,
});

test("a list that could not be read is neither empty nor loading", async () => {
  const failed = source({ data: undefined, errorUpdateCount: 1, fetchStatus: "fetching" });
  const waiting = source({ data: undefined, fetchStatus: "paused" });
  for (const unread of [failed, waiting]) {
    expect(sourcesState([source({}), unread])).toMatchObject({
      hasFailed: true,
      hasAnswered: false,
      isLoading: false,
    });
  }
  // A pull ends at once where nothing is asked for, and with the last of its reads.
  await expect(sourcesState([]).refetchAll()).resolves.toBeUndefined();
  let hasEnded = false;
  const refused = source({ refetch: () => Promise.reject(new Error("no")) });
  const slow = source({
    refetch: async () => {
      await new Promise((end) => setTimeout(end, 20));
      hasEnded = true;
    },
  });
  await expect(sourcesState([refused, slow]).refetchAll()).rejects.toThrow("could not be read");
  expect(hasEnded).toBe(true);
});
