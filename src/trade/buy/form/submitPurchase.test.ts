import type * as WaitModule from "@/base/async/wait";
import { useToastStore } from "@/base/toast/toast";
import type { useToviPayment } from "@/chain/tokens/useToviPayment";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { makeCurrent, createTestAccount } from "../../../../tools/test/accounts";
import { sender } from "../../../../tools/test/gaslessTransfer";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { currentBuyOwner, getPurchaseOptions } from "../buyClient";
import { submitPurchase, type BuySubmitOutcome, type Purchase } from "./submitPurchase";

// Shortens the wait of several seconds before an order is refetched.
jest.mock("@/base/async/wait", () => {
  const { wait, ...rest } = jest.requireActual<typeof WaitModule>("@/base/async/wait");
  return { ...rest, wait: (ms: number, signal?: AbortSignal) => wait(ms / 100, signal) };
});

const net = localNetwork();
const ORDERS = "/pay-orders";

let purchase: Purchase;
let isInFront = true;
const submit = (change: Partial<Purchase> = {}): Promise<BuySubmitOutcome> =>
  submitPurchase(
    { ...purchase, ...change },
    {
      isInFront: () => isInFront,
      tovi: {} as ReturnType<typeof useToviPayment>,
      findBonusAddress: undefined,
    },
  );
const notice = () => useToastStore.getState().current?.text1;

beforeEach(async () => {
  for (const level of ["warn", "error"] as const) jest.spyOn(console, level).mockReturnValue();
  isInFront = true;
  useToastStore.setState({ current: undefined });
  await loadMainNetConfig();
  const ada = await createTestAccount();
  makeCurrent(ada);
  await net.evmNodes.pay({ to: sender, amount: String(10n ** 18n) });
  const usdt = { symbol: "USDT", balance: "900000000", decimals: 6, standard: "erc20" } as const;
  const coin = { symbol: "ETH", balance: "1", decimals: 18, standard: "" } as const;
  const ethereum = {
    network: "ethereum",
    address: sender,
    assets: { "usdt-erc20": usdt, eth: coin },
  } as const;
  useOtherAssetsStore.setState({ accounts: { Ada: { type: 0, networks: { ethereum } } } });
  const buyer = currentBuyOwner();
  const { assets, paymentCurrencies } = await getPurchaseOptions(buyer);
  const currency = paymentCurrencies.find(({ id }) => id === "usdt-ethereum")!;
  purchase = {
    payer: { accountName: "Ada", accountAddress: ada.shortAddress, networkMode: "MAIN_NET" },
    buyer,
    account: ada,
    assetId: "KELV",
    currency: {
      ...currency,
      balanceDisplay: "900",
      held: { network: "ethereum", asset: "usdt-erc20", decimals: 6, balance: 900_000_000n },
    },
    currencyCode: assets[0]!.buyOptions[0]!.tiers[0]!.code,
    payRaw: 10_000_000n,
    feeInToken: false,
    tokenFee: undefined,
  };
});
afterEach(() => jest.restoreAllMocks());

test.each([
  ["in the chain's coin", false, {}],
  ["in the token", true, { useGasless: true, transferGaslessPath: "first" }],
])(
  "a new order leads to the screen that pays it, with the network fee paid %s",
  async (_, feeInToken, fee) => {
    const result = await submit({ feeInToken });
    const [order] = net.buy.orders();
    expect(result).toMatchObject({
      outcome: "ready",
      screen: {
        route: "otherAssetsSendSummary",
        params: {
          network: "ethereum",
          assetId: "usdt-erc20",
          amount: "10",
          buyOrderId: String(order!.id),
          ...fee,
        },
      },
    });
  },
);

test.each([
  ["the response is lost", { path: ORDERS, drop: true }, { outcome: "uncertain" }, 1],
  [
    "the response can't be parsed",
    { path: ORDERS, status: 200, body: {} },
    { outcome: "uncertain" },
    0,
  ],
  [
    "the service fails without a reason",
    { path: ORDERS, status: 502 },
    { outcome: "uncertain" },
    0,
  ],
  [
    "the new order can't be fetched",
    { path: "/orders/", status: 503, times: 9 },
    { outcome: "created", problem: "changed" },
    1,
  ],
])("an order that may exist isn't reported as failed if %s", async (_, fault, outcome, made) => {
  net.next(fault);
  expect(await submit()).toMatchObject(outcome);
  expect(net.buy.orders()).toHaveLength(made);
});

test("if the service refuses an order, the reason is reported", async () => {
  await submit();
  expect(await submit()).toMatchObject({ outcome: "failed", errorKey: "pendingOrders" });
  net.buy.refuseNext({ code: "pair_disabled" });
  expect(await submit()).toEqual({ outcome: "pairDisabled" });
});

test.each([
  ["that it was created", {}, /^Order created/],
  ["that the request timed out", { drop: true }, /^The request timed out/],
  ["no message about a refusal", { status: 400, body: { error: "No" } }, undefined],
])("a user who leaves while the order is being created sees %s", async (_, fault, said) => {
  net.next({ path: ORDERS, delay: 50, ...fault });
  const running = submit();
  while (net.calls({ path: ORDERS }).length === 0) await new Promise((done) => setTimeout(done, 5));
  isInFront = false;
  expect(await running).toEqual({ outcome: "left" });
  expect(notice()).toEqual(said && expect.stringMatching(said));
});

test("no order is created if the user leaves before it's requested", async () => {
  net.next({ path: "/register", delay: 50 });
  const running = submit();
  isInFront = false;
  expect(await running).toEqual({ outcome: "left" });
  expect([net.buy.orders(), notice()]).toEqual([[], undefined]);
});

test("if the user switches accounts, there's no message about an order that was being created", async () => {
  const bo = await createTestAccount("Bo");
  net.next({ path: ORDERS, delay: 50 });
  const running = submit();
  while (net.calls({ path: ORDERS }).length === 0) await new Promise((done) => setTimeout(done, 5));
  makeCurrent(bo);
  expect(await running).toEqual({ outcome: "left" });
  expect([net.buy.orders().length, notice()]).toEqual([1, undefined]);
});
