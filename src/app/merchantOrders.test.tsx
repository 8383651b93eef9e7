import { screen, waitFor } from "@testing-library/react";
import { setOrderPlugins } from "@/chain/payment/confirm/orderPlugin";
import { parsePaymentDeepLink } from "@/contacts/scanning/paymentLink";
import { useMiningPaymentStore } from "@/user/useMiningPaymentStore";
import { localNetwork } from "../../tools/test/localNetwork";
import { createShopper } from "../../tools/test/merchant";
import { openPaymentScreens, press } from "../../tools/test/paymentScreens";
import { ORDER_PLUGINS } from "./orderPlugins";

// Skips the pauses between requests to the node.
jest.mock("@/base/async/wait", () => ({ wait: () => Promise.resolve() }));

const net = localNetwork();
const SEND = "kelvsnp_txSend";
const refused = { method: SEND, rpcError: { code: -32000, message: "no" } };
const lost = { method: SEND, drop: true };
const WAYS = [
  { currency: "KELV", make: "kelvsnp_txMake" },
  { currency: "TOVI", make: "kelvsnp_txMakeNVTTransfer" },
] as const;

beforeEach(() => {
  for (const level of ["log", "warn", "error"] as const) {
    jest.spyOn(console, level).mockImplementation(() => undefined);
  }
  setOrderPlugins(ORDER_PLUGINS);
});
afterEach(() => jest.restoreAllMocks());

const goOn = async () => {
  await press("Continue");
  await press("Confirm");
};
const pay = async () => {
  await press("Confirm Payment");
  await goOn();
};

/** Creates an order and opens its review through the link in its QR code. */
async function scan(order: Parameters<typeof net.merchant.order>[0]) {
  const { id, link } = net.merchant.order(order);
  const params = parsePaymentDeepLink(link) ?? {};
  const { unmount } = openPaymentScreens(() => ({ name: "paymentSend", params }));
  await press("Pay");
  return {
    look: () => net.merchant.look({ id }),
    told: () => net.merchant.look({ id }).notices.map(({ outcome }) => outcome),
    scanAgain: async () => {
      unmount();
      openPaymentScreens(() => ({ name: "paymentSend", params }));
      await press("Pay");
    },
    unmount,
  };
}

test.each(WAYS)(
  "a scanned order in $currency can be retried if it fails before sending, and is paid once",
  async ({ currency, make }) => {
    await createShopper();
    const order = await scan({ currency, amount: "3" });
    net.next({ method: make, times: 3, rpcError: { code: -32000, message: "no" } });
    await pay();
    await waitFor(() => expect(net.calls({ method: make }).length).toBeGreaterThan(0));
    await screen.findByRole("button", { name: "Continue" });
    expect(order.told()).toEqual([]);
    await goOn();
    await screen.findByText("Transaction Submitted");
    await waitFor(() => expect(order.told()).toEqual(["submitted"]));
    expect(order.look().payments).toHaveLength(1);
  },
);

test.each(WAYS)(
  "a scanned order in $currency stays locked after its payment was rejected, but a new order can be paid",
  async ({ currency }) => {
    await createShopper();
    const order = await scan({ currency, amount: "3" });
    net.next(refused);
    await pay();
    await screen.findByText("Transaction still under processing");
    await waitFor(() => expect(order.told()).toEqual(["unknown"]));
    expect(order.look().payments).toHaveLength(0);
    await order.scanAgain();
    await screen.findByText(/The transfer result is uncertain/);
    expect(screen.queryByText("Confirm Payment")).toBeNull();

    order.unmount();
    const next = await scan({ currency, amount: "3" });
    await pay();
    await waitFor(() => expect(next.look().payments).toHaveLength(1));
  },
);

test.each(WAYS)(
  "a scanned order in $currency completes even if its payment got no response, and no other account can pay it",
  async ({ currency }) => {
    await createShopper();
    const order = await scan({ currency, amount: "3" });
    net.next(lost);
    await pay();
    await screen.findByText("Transaction still under processing");
    await waitFor(() => expect(order.told()).toEqual(["unknown"]));
    net.mainChain.mine({ blocks: 1 });
    expect(order.look()).toMatchObject({ state: "completed", payments: [{}] });
    order.unmount();
    await createShopper();
    await order.scanAgain();
    await screen.findByText(/already has a payment/);
    expect(net.calls({ method: SEND })).toHaveLength(1);
  },
);

test("the fee for an order in tokens can be paid in the same token", async () => {
  await createShopper();
  const order = await scan({ currency: "TOVI", amount: "3" });
  await press("Confirm Payment");
  (await screen.findByRole("switch")).click();
  await goOn();
  await screen.findByText("Transaction Submitted");
  expect(screen.getByText("0.1 TOVI")).toBeTruthy();
  expect(order.look().payments).toHaveLength(1);
});

test.each(["amount", "expiry", "redirect"] as const)(
  "a scanned order's payment isn't signed if the last check of the order fails: %s",
  async (change) => {
    await createShopper();
    const { id, link } = net.merchant.order();
    const params = parsePaymentDeepLink(link) ?? {};
    openPaymentScreens(() => ({ name: "paymentSend", params }));
    await press("Pay");
    await press("Confirm Payment");
    await screen.findByRole("button", { name: "Continue" });
    if (change === "amount") {
      net.merchant.change({ id, members: { quote: { amount: "2", amountRaw: "20000000" } } });
    }
    if (change === "expiry") net.merchant.expire({ id });
    if (change === "redirect") net.merchant.answerNext({ redirect: true });
    await goOn();
    await waitFor(() => expect(net.calls({ path: "/api/payment/" }).length).toBeGreaterThan(2));
    await screen.findByRole("button", { name: "Continue" });
    expect(net.calls({ method: "kelvsnp_txSign" })).toHaveLength(0);
  },
);

/** Opens the review of an order that the checkout page requested. */
async function checkOut(currency: "KELV" | "TOVI") {
  const { networkMode = "", shortAddress: accountAddress } = await createShopper();
  const asked = net.merchant.checkout({ currency, amount: "3" });
  const merchantPayment = { ...asked, networkMode, accountAddress };
  const { to, amount, memo, tokenName, identifier, orderId } = merchantPayment;
  const params = { to, amount, memo, tokenName, identifier, merchantPayment };
  useMiningPaymentStore.getState().setPendingRequest(merchantPayment);
  openPaymentScreens(() => ({ name: "paymentSend", params }));
  await press("Pay");
  return () => net.merchant.look({ id: orderId });
}

test.each(WAYS)(
  "a checkout order in $currency is paid once after a retry, and the transaction's hash is kept for the checkout page",
  async ({ currency, make }) => {
    const readResult = await checkOut(currency);
    net.next({ method: make, times: 3, rpcError: { code: -32000, message: "no" } });
    await pay();
    await press("Try Again");
    await screen.findByText("Transaction Submitted");
    expect(screen.queryByText(/Save this recipient/)).toBeNull();
    const { pendingRequest, successResult } = useMiningPaymentStore.getState();
    expect(pendingRequest).toBeNull();
    expect(readResult()).toMatchObject({ txid: successResult?.txHash, payments: [{}] });
  },
);

test.each(WAYS.flatMap((way) => ["refused", "lost"].map((end) => ({ ...way, end }))))(
  "a checkout order in $currency whose payment may have been sent can be checked, but not paid again: $end",
  async ({ currency, end }) => {
    const readResult = await checkOut(currency);
    net.next(end === "lost" ? lost : refused);
    await pay();
    const button = await waitFor(() => {
      // One is on the summary, the other on the review underneath.
      expect(screen.getAllByText(/may already have been sent/)).toHaveLength(2);
      return screen.getByRole("button", { name: "Continue" });
    });
    expect(button.getAttribute("aria-disabled")).toBe("true");
    expect(readResult().payments).toHaveLength(end === "lost" ? 1 : 0);
    await press("Back");
    await screen.findByText(/may already have been sent/);
    expect(screen.queryByText("Confirm Payment")).toBeNull();
    await press("Check order");
    await screen.findByRole("button", { name: "Pay" });
  },
);
