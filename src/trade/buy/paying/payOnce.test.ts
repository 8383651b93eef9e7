// Pays orders from the other-assets wallets, on the chains and through the relays of the local network.
import { TronWeb } from "tronweb";
import { wait } from "@/base/async/wait";
import type * as WaitModule from "@/base/async/wait";
import { SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS } from "@/base/config/otherAssets";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { queryClient } from "@/base/query/queryClient";
import { storage } from "@/base/storage/storage";
import { chainModuleOf } from "@/otherassets/chainModules";
import { keptTransfers } from "@/otherassets/kept/transferRepositories";
import { useUnsettledTransferStore } from "@/otherassets/kept/useUnsettledTransferStore";
import { useTransferGaslessFlowStore } from "@/otherassets/relays/jobs/useTransferGaslessFlowStore";
import { removeGaslessSubmission } from "@/otherassets/relays/saved/submissionStore";
import { transferSubmissionKey } from "@/otherassets/relays/saved/transferKey";
import { tronForwardKey } from "@/otherassets/relays/tron/savedForward";
import { resolveTronGaslessContracts } from "@/otherassets/relays/tron/tronRules";
import { getContractAddressByAssetId } from "@/otherassets/assets/tokenContracts";
import { otherAssetsSection } from "@/otherassets/endpoints/urls";
import { orderHandlerOf } from "@/otherassets/send/confirm/orderHandler";
import { type SendResult, PENDING_HINT } from "@/otherassets/send/confirm/sendResult";
import { sendDirectly } from "@/otherassets/send/confirm/sendDirectly";
import {
  sendThroughTransferRelay,
  sendThroughTronRelay,
} from "@/otherassets/send/confirm/sendThroughRelay";
import type { OtherAssetsSendSummaryParams } from "@/otherassets/send/sendSummaryParams";
import type { PlannedTransfer } from "@/otherassets/transfers/plannedTransfer";
import { makeCurrent, createTestAccount } from "../../../../tools/test/accounts";
import { gaslessTransfer, sender } from "../../../../tools/test/gaslessTransfer";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { waitUntil } from "../../../../tools/test/waitUntil";
import { currentAccount } from "@/user/accounts/useUserStore";
import { createPayOrder, currentBuyOwner, getPurchaseOptions } from "../buyClient";
import { readOrderNow } from "../orderQueries";
import { expiresAtOf, type PayOrderDetails } from "../payOrder";
import { isBeingPaid } from "./beingPaid";
import { payableOrder, sendParamsOf } from "./payableOrder";
import { useBuyPaymentBridgeStore } from "./useBuyPaymentBridgeStore";
import { useBuyPaymentNoteStore } from "./useBuyPaymentNoteStore";
import { usePaymentFindingStore } from "./usePaymentFindingStore";

// Shortens the pauses of several seconds between requests to the relay.
jest.mock("@/base/async/wait", () => {
  // Jest moves this mock above the imports, so the factory has to fetch the real module itself.
  // The inner `wait` is the real one, and the rest of the module stays as it is.
  const { wait, ...rest } = jest.requireActual<typeof WaitModule>("@/base/async/wait");
  // A pause of 4000 ms takes 10 ms here. The signal is passed on so that aborted waits still end
  // early.
  return { ...rest, wait: (ms: number, signal?: AbortSignal) => wait(ms / 400, signal) };
});

const net = localNetwork();
/**
 * The Tron sender below is derived from this key, so changing the key also changes the address
 * that `beforeEach` has to fund.
 */
const privateKey = "11".repeat(32);
/**
 * `currency` is the id by which the buy service lists a payment currency, while `assetId` is the
 * wallet's own id for the same token. `order` needs both: one to create the order, the other to
 * build the transfer.
 */
const CHAINS = {
  ethereum: { currency: "usdt-ethereum", assetId: "usdt-erc20", from: sender },
  tron: {
    currency: "usdt-tron",
    assetId: "usdt-trc20",
    from: TronWeb.address.fromPrivateKey(privateKey) as string,
  },
} as const;
/**
 * Picks out the request that broadcasts a signed Ethereum transaction, so that `net.next` can make
 * just this step fail.
 */
const POST = { method: "eth_sendRawTransaction" };
const TO_RELAY = { method: "POST", path: "/transfers" };
/**
 * The text with which the order handler's `check` blocks a payment, whether the order no longer
 * asks for it or couldn't be checked.
 */
const CHANGED = { key: "trade:detail.paymentChanged" };

/** Acts like another device with the same account, which has no record of the payments. */
async function toOtherDevice() {
  // Cached queries would otherwise carry over what the first device had fetched about the order.
  queryClient.clear();
  useBuyPaymentNoteStore.setState({ notes: {} });
  useBuyPaymentBridgeStore.setState({ paidByOrderId: {} });
  // This store's state is itself the map of findings. Merging an empty object would keep them, so
  // the second argument replaces the state.
  usePaymentFindingStore.setState({}, true);
  useUnsettledTransferStore.setState({ transfers: {} });
  useTransferGaslessFlowStore.setState({ activeByAccount: {} });
  // Saved relay submissions are kept by sender outside the stores reset above. If one stayed, the
  // supposed other device could resume a payment that it shouldn't know about.
  await removeGaslessSubmission(transferSubmissionKey("MAIN_NET", "ethereum", sender));
  await removeGaslessSubmission(tronForwardKey("MAIN_NET", CHAINS.tron.from));
}

// The reset comes first because tests share the senders and the local network. Without it, notes
// and submissions from the previous test could hold up the next payment.
beforeEach(async () => {
  for (const level of ["warn", "error"] as const) jest.spyOn(console, level).mockReturnValue();
  await toOtherDevice();
  await loadMainNetConfig();
  makeCurrent(await createTestAccount());
  net.buy.change({ pause: 20 });
  net.transferRelay.change({ pause: 10 });
  await net.tronRelay.change({ pause: 10 });
  // Gifts to new addresses are turned off, since a newly created order's address is new, too, and
  // a gift would count as a payment. The senders are therefore funded explicitly below.
  net.evmNodes.change({ welcomeCoins: false });
  net.tron.change({ welcomeCoins: false });
  // In whole units, these are 1 ETH and 900 USDT on Ethereum, and 500 TRX and 900 USDT on Tron. An
  // order costs 10 USDT, so an accidental second payment wouldn't fail for lack of funds and would
  // show up in the count.
  await Promise.all([
    net.evmNodes.pay({ to: sender, amount: String(10n ** 18n) }),
    net.evmNodes.pay({ to: sender, amount: "900000000", token: "USDT" }),
    net.tron.pay({ to: CHAINS.tron.from, amount: "500000000" }),
    net.tron.pay({ to: CHAINS.tron.from, amount: "900000000", token: "USDT" }),
  ]);
});
// Also removes the storage mock of the test about unsaved notes, even if that test fails halfway.
afterEach(() => jest.restoreAllMocks());

/** Orders ten dollars' worth of KELV. The returned functions pay for it as the confirm screen does. */
async function order(chain: keyof typeof CHAINS = "ethereum") {
  const { assetId, from, ...paid } = CHAINS[chain];
  const owner = currentBuyOwner();
  const { assets, paymentCurrencies } = await getPurchaseOptions(owner);
  const currency = paymentCurrencies.find(({ id }) => id === paid.currency)!;
  // With six decimals, 10000000 is 10 USDT. The order is valid for 900 seconds, which is the basis
  // for the `secondsLeft` values that some tests set.
  const orderId = await createPayOrder({
    currencyCode: assets[0]!.buyOptions[0]!.tiers[0]!.code,
    cryptoCurrencyId: currency.id,
    cryptoPayAmount: "10000000",
    recipient: currentAccount()?.shortAddress ?? "",
    validityInSeconds: 900,
  });
  const read = () => readOrderNow(orderId, owner);
  const config = useServerConfigStore.getState().serverConfig;
  // `isBeingPaid` is fixed to false so that `payableOrder` judges the order by its own state and
  // time. Whether this wallet is already paying it is checked separately through the function of
  // that name.
  const payableParams = { orderId, currency, networkMode: "MAIN_NET", config, isBeingPaid: false };
  const {
    defaultAddress = "",
    defaultAmount = "",
    buyOrderId,
  } = sendParamsOf(payableOrder(await read(), payableParams)!, payableParams);
  // `amount` is in whole units here and in base units in `transfer`. The two have to describe the
  // same sum, so `payDirectly` replaces them together.
  const params: OtherAssetsSendSummaryParams = {
    network: chain,
    assetId,
    assetSymbol: "USDT",
    address: defaultAddress,
    amount: defaultAmount,
    decimals: 6,
    buyOrderId,
  };
  const transfer: PlannedTransfer = {
    networkMode: "MAIN_NET",
    asset: SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.find(({ id }) => id === assetId)!,
    contract: getContractAddressByAssetId("MAIN_NET", assetId, otherAssetsSection()),
    from,
    to: defaultAddress,
    amount: 10_000_000n,
  };
  const record = async () => undefined;
  const payment = { params, transfer, privateKey, onStage: () => undefined, record };
  return {
    id: orderId,
    read,
    // Counts back from the order's expiry instead of using the real clock. For 61, `now` is 61,000
    // ms before the end, however long the test has been running.
    isPayable: async (secondsLeft: number) => {
      const details = await read();
      const now = expiresAtOf(details)! - secondsLeft * 1000;
      return payableOrder(details, { ...payableParams, now }) !== undefined;
    },
    // The account address matters only for finding payments in TOVI. These tests pay from other
    // chains, so an empty one is enough.
    isBeingPaid: async () =>
      isBeingPaid(await read(), { networkMode: "MAIN_NET", accountAddress: "" }),
    // Asks the service's side how many payments arrived, which shows a double payment even if the
    // wallet reports none.
    payments: async () => (await net.buy.payments({ id: orderId })).length,
    /** With `isByHand`, the payment was typed into the send form, which doesn't know about the order. */
    payDirectly: async ({ amount = "10", isByHand = false } = {}) => {
      // "11" becomes 11,000,000 base units. `BigInt` throws on a decimal fraction, so amounts must
      // be whole numbers.
      const paid = { ...transfer, amount: BigInt(amount) * 1_000_000n };
      const changedParams = { ...params, amount, buyOrderId: isByHand ? undefined : buyOrderId };
      return sendDirectly({
        ...payment,
        params: changedParams,
        transfer: paid,
        shown: await (await chainModuleOf(chain).transfers()).readFee(paid),
        problem: () => undefined,
        coinBalance: 0n,
        onFee: () => undefined,
        order: await orderHandlerOf(changedParams, paid),
      });
    },
    payThroughRelay: async () => {
      if (chain === "tron") {
        return sendThroughTronRelay({
          ...payment,
          order: await orderHandlerOf(params, transfer),
          fee: 500_000n,
          contracts: resolveTronGaslessContracts("MAIN_NET", otherAssetsSection())!,
        });
      }
      const { asset, feeAmount, includeSponsoredApprove } = await gaslessTransfer();
      // "first" stands for a transfer that includes the sender's approval, and "subsequent" for
      // one that can do without it. The test data decides which of them applies at the moment.
      const path = includeSponsoredApprove ? "first" : "subsequent";
      return sendThroughTransferRelay({
        ...payment,
        params: { ...params, useGasless: true, transferGaslessPath: path },
        order: await orderHandlerOf(params, transfer),
        account: "Ada",
        asset,
        fee: feeAmount,
        nativeSymbol: "ETH",
        onSubmitted: () => undefined,
      });
    },
  };
}
/**
 * Polls up to 1000 times. The shortened `wait` makes that about 10 ms per attempt, so it gives up
 * after some ten seconds plus the time for the requests.
 */
const waitForStatus = async (read: () => Promise<PayOrderDetails>, status: string) => {
  for (let attempt = 0; attempt < 1000; attempt += 1) {
    if ((await read()).latestStatus === status) return;
    await wait(4000);
  }
  throw new Error(`The order's status never became "${status}"`);
};
/**
 * Counts the notes of all orders. Zero means that no payment holds back an order any more.
 */
const notes = () => Object.keys(useBuyPaymentNoteStore.getState().notes).length;

test("an order can't be paid in its last minute, since the payment could arrive too late", async () => {
  const { isPayable } = await order();
  // The limit itself is excluded: 61 seconds before the expiry the order can be paid, at exactly
  // 60 it can't.
  expect([await isPayable(61), await isPayable(60)]).toEqual([true, false]);
});

test("if the response to a payment is lost, neither a retry nor the relay pays the order again", async () => {
  const bought = await order();
  // While the service is blind to the payment, its status can't reveal that the order was paid.
  // The wallet has to rely on its own note and on the chain.
  net.buy.wish({ id: bought.id, blindFor: 600 });
  // With `drop`, the node accepts the transaction and just the response is lost, so the wallet
  // can't tell whether it paid.
  net.next({ ...POST, drop: true });
  expect(await bought.payDirectly()).toMatchObject({ kind: "unknown" });
  expect(await bought.isBeingPaid()).toBe(true);
  expect(await bought.payThroughRelay()).toEqual({ kind: "paidBefore" });
  // "sent" refers to the first payment here: the count below is still one after this retry.
  expect(await bought.payDirectly()).toMatchObject({ kind: "sent" });
  expect(await bought.payments()).toBe(1);

  // Once the service sees the payment, the order completes, and both the note and the kept
  // transfer must disappear. A leftover would show up as a count above zero or a non-empty list.
  net.buy.wish({ id: bought.id, blindFor: 0 });
  await waitForStatus(bought.read, "completed");
  await waitUntil(() => notes() === 0);
  expect([notes(), keptTransfers()]).toEqual([0, []]);
});

test("a payment that never arrived is sent again, but not after the order has expired", async () => {
  // Both rounds start with a 503, so nothing reaches the chain. The first round retries in time
  // and ends with one payment, the second retries after the expiry and ends with none.
  for (const isLate of [false, true]) {
    const bought = await order();
    net.next({ ...POST, status: 503 });
    expect(await bought.payDirectly()).toMatchObject({ kind: "unknown" });
    if (isLate) {
      net.buy.wish({ id: bought.id, secondsLeft: 0 });
      // Until then, the wallet might still try to pay, since it knows the service's time only to the second.
      await waitForStatus(bought.read, "expired");
    }
    // The late retry is "unknown" rather than "failed", because an earlier attempt was already
    // signed and its outcome isn't settled by blocking this one.
    expect(await bought.payDirectly()).toMatchObject(
      isLate ? { kind: "unknown", text: CHANGED } : { kind: "sent" },
    );
    expect(await bought.payments()).toBe(isLate ? 0 : 1);
    await waitForStatus(bought.read, isLate ? "expired" : "completed");
    // The next round creates another order for the same sender, so the note has to be gone by
    // then.
    await waitUntil(() => notes() === 0);
    expect(notes()).toBe(0);
  }
});

test("once the relay has paid, further attempts don't pay again, even if the service hasn't counted the payment yet", async () => {
  const bought = await order();
  net.buy.wish({ id: bought.id, blindFor: 600 });
  expect(await bought.payThroughRelay()).toMatchObject({ kind: "sent" });
  // The results of these attempts aren't compared, since they may differ with the progress of the
  // first payment. What counts is that the service ends up with a single one.
  for (let attempt = 0; attempt < 3; attempt += 1) {
    await bought.payThroughRelay();
    await bought.payDirectly();
  }
  expect(await bought.isBeingPaid()).toBe(true);
  expect(await bought.payments()).toBe(1);
});

test.each([
  ["refused by the node's gateway", "payDirectly", { ...POST, status: 500 }, false],
  ["accepted by a node that never responds", "payDirectly", { ...POST, drop: true }, true],
  [
    "lost on its way to the relay",
    "payThroughRelay",
    { ...TO_RELAY, status: 504, times: 2 },
    false,
  ],
] as const)(
  "an order's screens learn whether a payment arrived and can resume it, even if it was %s",
  async (_, pay, answer, isThere) => {
    const bought = await order();
    net.buy.wish({ id: bought.id, blindFor: 600 });
    net.next(answer);
    await bought[pay]();
    // Taking the first entry is enough, because `beforeEach` empties the store and the test pays
    // one order.
    const finding = () => Object.values(usePaymentFindingStore.getState())[0];
    await bought.read();
    // Compares with `isThere` instead of testing for truthiness: before the check has ended, the
    // value is undefined, which must not pass for false.
    await waitUntil(() => finding()?.hasArrived === isThere);
    expect(finding()).toMatchObject({ hasArrived: isThere, summary: { amount: "10" } });
    // Holds even in the cases where nothing arrived, since the note alone keeps the order from
    // being paid anew. The payment can still be resumed, as the next step shows.
    expect(await bought.isBeingPaid()).toBe(true);
    // While the payment is being checked for the screens, it can't be resumed.
    await waitUntil(async () => (await bought[pay]()).kind === "sent");
    expect(await bought.payments()).toBe(1);
  },
);

// Both writes start before either has finished, as with two quick presses. They differ just in the
// nonce, so the second is a different payment and must be rejected instead of replacing the first.
test("only one of two simultaneous payments for an order can be noted", async () => {
  const { write } = useBuyPaymentNoteStore.getState();
  const written = await Promise.allSettled(
    ["1", "2"].map((nonce) =>
      write("MAIN_NET", "7", { network: "ethereum", address: sender, nonce }),
    ),
  );
  expect(written.map(({ status }) => status)).toEqual(["fulfilled", "rejected"]);
});

test("a payment isn't sent if its amount is wrong, the order can't be fetched, or the note can't be saved", async () => {
  const bought = await order();
  expect(await bought.payDirectly({ amount: "11" })).toMatchObject({
    kind: "failed",
    text: CHANGED,
  });
  // The amount is right this time, but the order can't be read. The handler treats that like a
  // changed order, so the text is the same as for the wrong amount.
  net.next({ path: `/orders/${bought.id}`, status: 503 });
  expect(await bought.payDirectly()).toMatchObject({ kind: "failed", text: CHANGED });
  // Neither of the two blocked attempts may leave a note, or the order would stay held back
  // without a payment.
  expect(await bought.isBeingPaid()).toBe(false);

  // Keeps the real function, because the mock still needs it for other names. Calling
  // `storage.setItem` inside the mock would call the mock again without end.
  const { setItem } = storage;
  jest
    .spyOn(storage, "setItem")
    .mockImplementation(async (name, text) =>
      name === "buy-payment-notes" ? Promise.reject(new Error("full")) : setItem(name, text),
    );
  // The handler passes on the error about the unsaved note instead of turning it into `CHANGED`,
  // so the user learns that storage is the problem.
  const text = { key: "otherAssets:swap.nvtGas.errors.storage" };
  expect(await bought.payDirectly()).toMatchObject({ kind: "failed", text });
  expect([await bought.payments(), keptTransfers()]).toEqual([0, []]);
});

test.each([
  ["ethereum", "payDirectly", "payDirectly"],
  ["ethereum", "payThroughRelay", "payThroughRelay"],
  ["tron", "payDirectly", "payThroughRelay"],
  ["tron", "payThroughRelay", "payDirectly"],
] as const)(
  "an order paid on one device isn't paid again on another (%s: %s, then %s)",
  async (chain, here, there) => {
    const bought = await order(chain);
    // The service's clock is ten seconds ahead, so the order seems to be newer than its payment.
    net.buy.wish({ id: bought.id, blindFor: 600, secondsLeft: 910 });
    expect(await bought[here]()).toMatchObject({ kind: "sent" });
    // "sent" can come before the payment is visible on the chain. The other device has no notes
    // and can recognize the payment only there, so the test waits first.
    await waitUntil(async () => (await bought.payments()) === 1);
    await toOtherDevice();
    // Unlike a blocked retry, this is "failed": the second device hasn't signed anything for the
    // order, so nothing of its own can still arrive.
    expect(await bought[there]()).toMatchObject({ kind: "failed", text: CHANGED });
    expect(await bought.payments()).toBe(1);
  },
);

/**
 * Makes the sender's first payment through the relay, so that later ones don't need an approval. On Ethereum, any other
 * transaction of the sender would invalidate an approval that was signed but not sent.
 */
async function payEarlierOrder(chain: keyof typeof CHAINS) {
  const earlier = await order(chain);
  await earlier.payThroughRelay();
  await waitForStatus(earlier.read, "completed");
  // `every` is true for an empty list, so this doesn't wait if nothing went through that relay.
  await waitUntil(() => net.transferRelay.admitted().every(({ status }) => status === "CONFIRMED"));
}

/** Tries again while the sender's previous request, which may belong to another order, is still being checked. */
async function press(pay: () => Promise<SendResult>): Promise<SendResult> {
  // Returns the first result that isn't the hint about a pending request. Each check pays at most
  // once more, and a result of another kind, even a failure, ends the loop.
  let result = await pay();
  const isHeldUp = () => "text" in result && result.text === PENDING_HINT;
  await waitUntil(async () => {
    if (isHeldUp()) result = await pay();
    return !isHeldUp();
  });
  return result;
}

test.each([
  ["tron", "payDirectly", { path: "/broadcasttransaction", status: 503 }, "told"],
  ["tron", "payThroughRelay", { path: "/forward", method: "POST", status: 503 }, "told"],
  ["ethereum", "payThroughRelay", { ...TO_RELAY, status: 504, times: 2 }, "told"],
  ["ethereum", "payThroughRelay", { ...TO_RELAY, status: 504, times: 2 }, "not told"],
] as const)(
  "a payment that couldn't be sent isn't retried once another device has paid the order (%s, %s, %j, wallet %s whether the nonce was used)",
  async (chain, pay, fault, nonce) => {
    await payEarlierOrder(chain);
    const bought = await order(chain);
    net.buy.wish({ id: bought.id, blindFor: 600 });
    net.next(fault);
    // The outcome is ignored here. This attempt just has to leave a signed payment behind that
    // wasn't sent.
    await press(bought[pay]);
    // On Tron, two equal payments in the same block would be the same transaction.
    net.tron.moveClock({ seconds: 3 });
    // Plays the other device: without the order's id, the transfer leaves no note for the order,
    // but it pays the same amount to the same address.
    await bought.payDirectly({ isByHand: true });
    await waitUntil(async () => (await bought.payments()) === 1);
    // Makes the next nine contract reads fail, so the wallet can't find out whether the nonce of
    // its signed request was used. It must still not send the payment again.
    if (nonce === "not told") net.next({ method: "eth_call", status: 503, times: 9 });
    expect(await press(bought[pay])).toMatchObject({ kind: "unknown", text: CHANGED });
    expect(await bought.payments()).toBe(1);
  },
);

/**
 * One 32-byte word of zeros in hex, which a contract call returns for false or 0.
 */
const UNUSED = "0".repeat(64);
test.each([
  [
    "ethereum",
    "payThroughRelay",
    { ...TO_RELAY, drop: true, times: 2 },
    [{ method: "eth_call", body: { jsonrpc: "2.0", id: 1, result: `0x${UNUSED}` } }],
  ],
  [
    "tron",
    "payThroughRelay",
    { path: "/forward", method: "POST", drop: true },
    [
      { path: "/forward/", method: "GET", status: 503 },
      {
        path: "/triggerconstantcontract",
        body: { result: { result: true }, constant_result: [UNUSED] },
      },
    ],
  ],
  [
    "tron",
    "payDirectly",
    { path: "/broadcasttransaction", drop: true },
    [{ path: "/gettransactioninfobyid", body: {} }],
  ],
] as const)(
  "a payment that's sent again isn't mistaken for another device's, even if a node is behind (%s, %s)",
  async (chain, pay, loss, behind) => {
    await payEarlierOrder(chain);
    const bought = await order(chain);
    net.buy.wish({ id: bought.id, blindFor: 600 });
    net.next(loss);
    // The hold covers just the first attempt. It's released before the test waits for the payment,
    // and it matters for the row that pays through the Tron relay.
    net.tronRelay.hold({ hold: true });
    await press(bought[pay]);
    net.tronRelay.hold({ hold: false });
    await waitUntil(async () => (await bought.payments()) === 1);
    // These answers are queued after the payment has arrived, so the retry gets them. They
    // describe a chain on which the payment isn't there yet, and the wallet must recognize it as
    // its own anyway.
    for (const answer of behind) net.next(answer);
    expect(await press(bought[pay])).toMatchObject({ kind: "sent" });
    expect(await bought.payments()).toBe(1);
  },
);

test("an equal payment made before the order doesn't stop the order from being paid", async () => {
  const bought = await order();
  net.buy.wish({ id: bought.id, blindFor: 600 });
  await bought.payDirectly({ isByHand: true });
  // 1000 seconds left of 900 make the order seem to start 100 seconds from now, clearly after the
  // payment by hand. The test with 910 has a gap of just ten seconds, and there the payment does
  // count for the order.
  net.buy.wish({ id: bought.id, secondsLeft: 1000 });
  expect(await bought.payDirectly()).toMatchObject({ kind: "sent" });
  expect(await bought.payments()).toBe(2);
});

test("an order can be paid even if the chain is slow to report earlier payments", async () => {
  const bought = await order();
  // Delays the list of earlier transfers by eight seconds. The single call below shows that the
  // wallet doesn't ask again, and the payment goes through regardless.
  net.next({ method: "alchemy_getAssetTransfers", delay: 8000 });
  expect(await bought.payDirectly()).toMatchObject({ kind: "sent" });
  expect(net.calls({ method: "alchemy_getAssetTransfers" })).toHaveLength(1);
});

test("the second half of an order is paid only once, even if the first payment was the same amount", async () => {
  // Let the local network fund new addresses again. It must not mistake the order's own address for one of them, since
  // funding it would count as a payment.
  net.evmNodes.change({ welcomeCoins: true });
  net.tron.change({ welcomeCoins: true });
  // The first half comes either from the same sender, as a transfer that looks just like the
  // second one, or from elsewhere through the service's test network.
  const halves = [
    ["ethereum", "by hand"],
    ["ethereum", "outside"],
    ["tron", "by hand"],
    ["tron", "outside"],
  ] as const;
  for (const [chain, first] of halves) {
    const bought = await order(chain);
    const { id } = bought;
    await (first === "by hand"
      ? bought.payDirectly({ amount: "5", isByHand: true })
      : net.buy.pay({ id, amount: "half" }));
    // The service has to count the first 5 USDT, or 5000000 base units, before it goes blind.
    // Otherwise it would still ask for 10, and a payment of 5 would be blocked as a wrong amount.
    await waitUntil(
      async () => (await bought.read()).paymentIntentCryptoFilledAmount === "5000000",
    );
    net.buy.wish({ id, blindFor: 600 });
    expect(await bought.payDirectly({ amount: "5" })).toMatchObject({ kind: "sent" });
    // Without its notes, the wallet sees two halves on the chain but an order that reports one. It
    // has to conclude that the second half is paid, too.
    await toOtherDevice();
    net.tron.moveClock({ seconds: 3 });
    expect(await bought.payDirectly({ amount: "5" })).toMatchObject({ text: CHANGED });
    expect(await bought.payments()).toBe(2);
    // Ends the order before the next round, since the service can refuse a new one while the
    // account has pending orders.
    net.buy.end({ id });
  }
});
