// KELV purchases paid in the payment token, through the screens that all orders use.
import { onlineManager } from "@tanstack/react-query";
import { act, render, renderHook, screen, waitFor } from "@testing-library/react";
import { ORDER_PLUGINS } from "./orderPlugins";
import { InFlightBuysJob } from "./InFlightBuysJob";
import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { QueryProvider } from "@/base/query/QueryProvider";
import { queryClient } from "@/base/query/queryClient";
import { getNVTView } from "@/chain/tokens/tokenClient";
import { setOrderPlugins } from "@/chain/payment/confirm/orderPlugin";
import { useInFlightRowStore, useWithInFlight } from "@/chain/wallet/history/inFlightRows";
import { API_TIMEOUT, PrivacyLevel } from "@/base/config/constants";
import { makeCurrent, createTestAccount } from "../../tools/test/accounts";
import { loadMainNetConfig, localNetwork } from "../../tools/test/localNetwork";
import { openPaymentScreens, press } from "../../tools/test/paymentScreens";
import {
  createPayOrder,
  currentBuyOwner,
  getOrderDetails,
  getPurchaseOptions,
} from "@/trade/buy/buyClient";
import { readOrderNow } from "@/trade/buy/orderQueries";
import { usePendingPayment } from "@/trade/buy/paying/beingPaid";
import { buildToviPaymentSummary } from "@/trade/buy/tovi/toviOrder";
import { useToviBuyPaymentStore } from "@/trade/buy/tovi/useToviBuyPaymentStore";

const net = localNetwork();
const SEND = "kelvsnp_txSend";
// Set once for the whole file, before a test opens any payment screen.
setOrderPlugins(ORDER_PLUGINS);

// The query cache and the payment store live in modules and outlast a test, so each test has to
// start by emptying them.
beforeEach(async () => {
  for (const level of ["log", "warn", "error"] as const) {
    jest.spyOn(console, level).mockReturnValue(undefined);
  }
  queryClient.clear();
  useToviBuyPaymentStore.setState({ payments: {}, gaslessChoices: {} });
  await loadMainNetConfig();
  net.buy.change({ pause: 20 });
});
// Also gives back the real `setTimeout` after the test that shortens the response timeout.
afterEach(() => jest.restoreAllMocks());

/** Creates an order for ten dollars' worth of KELV. `show` opens its summary. */
async function openOrder(gasless: boolean, payer = createTestAccount()) {
  // The payer may be a promise, so a test can hand over `order.payer` to place a second order from
  // the same account.
  const account = await payer;
  const { shortAddress: accountAddress, detectorRootKey } = account;
  // The payer gets the funds before the order exists. A second order from the same account adds
  // them again.
  net.mainChain.pay({ to: accountAddress, asset: "DOLV", amount: "500000" });
  net.mainChain.mine({ blocks: 3 });
  makeCurrent(account);
  const { paymentCurrencies } = await getPurchaseOptions();
  const currency = paymentCurrencies.find(({ symbol }) => symbol === "TOVI")!;
  const id = await createPayOrder({
    currencyCode: "AS1",
    cryptoCurrencyId: currency.id,
    cryptoPayAmount: "1000",
    recipient: accountAddress,
    validityInSeconds: 900,
  });
  const identifier = DOLV_IDENTIFIERS.main;
  const privacyLevel = PrivacyLevel.pseudonym;
  const summary = buildToviPaymentSummary(
    await getOrderDetails(id),
    {
      currency,
      token: await getNVTView({ detectorRootKey, privacyLevel, identifier }, "MAIN_NET"),
      identifier,
      accountAddress,
      networkMode: "MAIN_NET",
      config: useServerConfigStore.getState().serverConfig,
    },
    { gasless },
  );
  // Each call mounts the screens anew with the same summary, which is how a test returns to an
  // order or opens it on another device.
  const show = () => {
    const shown = openPaymentScreens(() => ({ name: "nvtSendSummary", params: summary! }));
    return { ...shown, leave: () => act(async () => shown.unmount()) };
  };
  return {
    id,
    payer,
    show,
    // Counts what reached the local network for this order, whatever the app itself believes.
    payments: async () => (await net.buy.payments({ id })).length,
    // Each attempt mines another block, so the chain moves on while the status is polled.
    reaches: (status: string) =>
      waitFor(async () => {
        net.mainChain.mine({ blocks: 1 });
        expect((await getOrderDetails(id, currentBuyOwner())).latestStatus).toBe(status);
      }),
  };
}
/**
 * The whole path from the summary to sending. The connection test presses the same buttons one by
 * one, because it has to step in before the last.
 */
const pay = async () => {
  await press("Pay");
  await press("Continue");
  await press("Confirm");
};

test.each([
  ["KELV", false],
  ["the token", true],
])("an order with its fee in %s is paid once and completed", async (_, gasless) => {
  const order = await openOrder(gasless);
  order.show();
  await pay();
  await screen.findByText("Transaction Submitted");
  // Counted before the order is completed, so a second payment would already show here.
  expect(await order.payments()).toBe(1);
  await order.reaches("completed");
});

test("an order paid on one device isn't paid again on another, but an identical new order can be paid", async () => {
  const order = await openOrder(true);
  net.buy.wish({ id: order.id, blindFor: 600 });
  const first = order.show();
  await pay();
  await screen.findByText("Transaction Submitted");
  await first.leave();
  // With the cache and the payment store emptied, nothing in them tells of the first payment, as
  // on another device. The network still knows it.
  queryClient.clear();
  useToviBuyPaymentStore.setState({ payments: {} });
  const second = order.show();
  await pay();
  await screen.findByText(/^Payment details changed/);
  expect(await order.payments()).toBe(1);
  await second.leave();

  // The order is expected to complete only after this setting is taken back.
  net.buy.wish({ id: order.id, blindFor: 0 });
  await order.reaches("completed");
  // Same payer, currency and amount as the first order, but a new id. The earlier payment must not
  // be taken for this one's.
  const equal = await openOrder(true, order.payer);
  equal.show();
  await pay();
  await screen.findByText("Transaction Submitted");
  expect(await equal.payments()).toBe(1);
});

test.each(["before", "while"])(
  "if the connection drops %s the balance is checked, the payment fails and isn't made later",
  async (when) => {
    const order = await openOrder(true);
    order.show();
    await press("Pay");
    await press("Continue");
    // Shortens the wait for a response.
    const { setTimeout: after } = globalThis;
    // The real timer was saved as `after` first, since the mock would otherwise call itself
    // without end. Only waits of exactly `API_TIMEOUT` shrink to 500 ms, and the others keep their
    // length.
    jest
      .spyOn(globalThis, "setTimeout")
      .mockImplementation((run, ms = 0) => after(run, ms === API_TIMEOUT ? 500 : ms));
    const balance = { method: "kelvsnp_nvtView" };
    const countChecks = () => net.calls(balance).length;
    // Taken after the summary and the first two presses, so that only checks caused by confirming
    // are counted on top.
    const before = countChecks();
    if (when === "before") act(() => onlineManager.setOnline(false));
    else net.next({ ...balance, delay: 100, drop: true });
    await press("Confirm");
    if (when === "while") {
      // Waits until the balance request is out, so that the connection drops in the middle of it
      // and not before.
      await waitFor(() => expect(countChecks()).toBe(before + 1));
      act(() => onlineManager.setOnline(false));
    }
    await screen.findByText(/^Tovi payment is unavailable/);
    // Going online and refetching gives anything that was merely paused the chance to resume. A
    // payment that had been waiting would be made now.
    act(() => onlineManager.setOnline(true));
    await act(() => queryClient.refetchQueries());
    // In the "before" case this proves that the balance check did run in the end, so the missing
    // transfer below isn't just due to nothing having happened.
    expect(countChecks()).toBeGreaterThan(before);
    expect(net.calls({ method: "kelvsnp_txMakeNVTTransfer" })).toHaveLength(0);
  },
);

test("a payment rejected by the node can be retried immediately", async () => {
  const order = await openOrder(false);
  order.show();
  // The fault covers a single send, so the retry gets through.
  net.next({ method: SEND, rpcError: { code: -32000, message: "no" } });
  await pay();
  await press("Try Again");
  await screen.findByText("Transaction Submitted");
  expect(await order.payments()).toBe(1);
});

test("an order whose payment got no response isn't paid again, even if the user leaves and comes back", async () => {
  const order = await openOrder(false);
  net.buy.wish({ id: order.id, blindFor: 600 });
  const first = order.show();
  // The payment arrives but its responses are lost, so the screen offers another try although the
  // count below is one.
  net.next({ method: SEND, drop: true, times: 3 });
  await pay();
  await screen.findByRole("button", { name: "Try Again" });
  await first.leave();
  // Only the cache is emptied. Unlike in the test with two devices, the payment store keeps what
  // it has recorded.
  queryClient.clear();
  order.show();
  await pay();
  await screen.findByText(/^Payment details changed/);
  expect(await order.payments()).toBe(1);
});

// Each row gives the end of the title, the fault, the text that the screens end on, and whether
// the payment counts as arrived.
test.each([
  ["that the node accepted", {}, "Transaction Submitted", true],
  ["that the node accepted without responding", { drop: true, times: 3 }, "Try Again", true],
  ["that was never sent", { status: 503, times: 9 }, "Try Again", false],
])("an order's screens recognize a payment %s", async (_, fault, end, hasArrived) => {
  const order = await openOrder(false);
  net.buy.wish({ id: order.id, blindFor: 600 });
  const { leave } = order.show();
  // Set after the screens have opened and before paying, so it meets the send of this payment.
  if (end === "Try Again") net.next({ method: SEND, ...fault });
  await pay();
  await screen.findByText(end);
  await leave();
  const details = await getOrderDetails(order.id, currentBuyOwner());
  const { result } = renderHook(() => usePendingPayment()(details));
  // A good payment must never look doubtful, not even for a moment.
  if (end !== "Try Again") expect(result.current).toMatchObject({ hasArrived });
  // Until the order has been read again, a failed send may still be undecided, so these rows are
  // checked only from here on. The finding and the overall answer must then agree.
  await readOrderNow(order.id, currentBuyOwner());
  await waitFor(() => expect(result.current).toMatchObject({ finding: { hasArrived } }));
  expect(result.current).toMatchObject({ hasArrived });
});

test("the payment and the purchased coins have temporary rows until the history lists them", async () => {
  const order = await openOrder(false);
  const { leave } = order.show();
  await pay();
  await screen.findByText("Transaction Submitted");
  await leave();
  render(
    <QueryProvider>
      <InFlightBuysJob />
    </QueryProvider>,
  );
  const rows = () => useInFlightRowStore.getState().inFlight;
  // The payment has its row before the order is completed. The row of the purchased coins joins it
  // later, in second place.
  await waitFor(() => expect(rows()[0]).toMatchObject({ nvt: { sendAmount: "1000" } }));
  await order.reaches("completed");
  // Makes the mounted job read the order again now that it's completed.
  await act(async () => void queryClient.invalidateQueries());
  await waitFor(() => expect(rows()).toMatchObject([{}, { userReceivedAmount: "800000000" }]));

  // The history writes the same id differently: `ab12` would be listed as `0xAB12`. The temporary
  // row must still give way to it, while the coins' row, not listed yet, stays on top.
  const listed = [{ txId: `0x${rows()[0]!.txId.toUpperCase()}` }];
  const { result } = renderHook(() => useWithInFlight(listed));
  expect(result.current).toEqual([rows()[1], ...listed]);
});
