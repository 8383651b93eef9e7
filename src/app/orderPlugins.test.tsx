/*
 * Runs whole payments through the real screens against a local network, each with a small plugin
 * that changes one thing about the order. `openOrder` registers the plugin and stops at the
 * summary, `pay` goes on from there, and `sent` counts the send requests that the node got.
 * Plugins are hooks, so tests that need one to change its answer during a payment keep the
 * changing value in a small store or in a variable outside.
 */
import { act, cleanup, screen, waitFor } from "@testing-library/react";
import { create } from "zustand";
import type { SubUnits } from "@/base/amounts/kelv";
import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import {
  PAYMENT_MOMENTS,
  type PaymentPlugin,
  type PaymentMoment,
} from "@/chain/payment/confirm/plugin";
import { lazyOrderPlugin, setOrderPlugins } from "@/chain/payment/confirm/orderPlugin";
import type { UserAccount } from "@/user/accounts/account";
import { makeCurrent, createTestAccount, createLegacyTestAccount } from "../../tools/test/accounts";
import { localNetwork } from "../../tools/test/localNetwork";
import { openPaymentScreens, press } from "../../tools/test/paymentScreens";

const net = localNetwork();
const SEND = "kelvsnp_txSend";

// Several tests cause failures on purpose, and their logs would bury real ones.
beforeEach(() => {
  for (const level of ["log", "warn", "error"] as const) {
    jest.spyOn(console, level).mockImplementation(() => undefined);
  }
});
afterEach(() => jest.restoreAllMocks());

/** Opens the summary of an order for 4 KELV or tokens that `usePlugin` handles. */
async function openOrder(
  asset: "KELV" | "a token",
  usePlugin: () => PaymentPlugin,
  account?: UserAccount,
  changes: object = {},
) {
  const payer = account ?? (await createTestAccount());
  const { shortAddress: address = "" } = payer;
  net.mainChain.pay({ to: address, asset: "DOLV", amount: "5000" });
  net.mainChain.mine({ blocks: 3 });
  makeCurrent(payer);
  // The plugin has to be registered before the screens open. The cast is needed because "sample"
  // isn't a real kind of order.
  setOrderPlugins({ sample: lazyOrderPlugin(async () => usePlugin) } as never);

  const order = { kind: "sample", id: "7" };
  // One KELV has 10,000,000 subunits, so 4 KELV are 40000000 and the gas fee is 0.02 KELV.
  const inKelv = {
    amount: "4",
    gasFee: "200000" as SubUnits,
    receiveAddress: { address },
    sendValue: { address, amount: "40000000" as SubUnits },
  };
  // With a scale of 100, 4 tokens are 400 subunits.
  const inToken = {
    identifier: DOLV_IDENTIFIERS.main,
    symbol: "TOVI",
    unitScale: 100,
    amountDisplay: "4",
    amountSubUnit: "400",
    recipient: address,
  };
  const [name, payment] =
    asset === "KELV" ? ["transactionSummary", inKelv] : ["nvtSendSummary", inToken];

  // `changes` come last, so a test can replace the recipient, or remove the order by setting it to
  // undefined.
  openPaymentScreens(() => ({ name, params: { ...payment, order, ...changes } }));
  await press("Pay");
  await screen.findByRole("button", { name: "Continue" });
}
/**
 * Returns as soon as the payment is confirmed, not when it's done. Tests have to wait for the
 * result themselves.
 */
const pay = async () => {
  await press("Continue");
  await press("Confirm");
};
const sent = () => net.calls({ method: SEND }).length;

test.each(["KELV", "a token"] as const)(
  "an order paid in %s can be refused at every step: nothing is sent, and the user can try again or leave",
  async (asset) => {
    // The plugin reads this variable at each call, so a single open order can refuse at a
    // different step in each round.
    let rejectionMoment: PaymentMoment | "its books" | undefined;
    const refuse = (moment: typeof rejectionMoment) => {
      if (rejectionMoment === moment) throw new Error(`No, said at ${moment}.`);
    };
    const settle = jest.fn();
    await openOrder(asset, () => ({
      checks: Object.fromEntries(PAYMENT_MOMENTS.map((moment) => [moment, () => refuse(moment)])),
      checksBehindProgress: asset === "KELV",
      recorder: { save: () => refuse("its books"), settle },
    }));
    // The loop assigns the variable declared above. The books come last because they are asked
    // only once every check has passed.
    for (rejectionMoment of [...PAYMENT_MOMENTS, "its books"] as const) {
      await press("Continue");
      // A refusal at "continue" comes before the confirmation opens, so there's nothing to confirm
      // yet.
      if (rejectionMoment !== "continue") await press("Confirm");
      await screen.findByText(`No, said at ${rejectionMoment}.`);
    }
    // Even the refusal by the books, the last one, comes before anything is sent.
    expect(sent()).toBe(0);
    await press("Back");
    await press("Pay");

    rejectionMoment = undefined;
    await pay();
    await waitFor(() => expect(settle.mock.lastCall?.[1]).toBe("submitted"));
    expect(sent()).toBe(1);
  },
);

// The amounts are 5 KELV and 5 tokens, while `openOrder` passes 4. The request can contain them
// only if the plugin's terms win over the screen's parameters.
test.each([
  ["KELV", "kelvsnp_txMake", "50000000", "0.03 KELV"],
  ["a token", "kelvsnp_txMakeNVTTransfer", "500", "0.03 KELV"],
] as const)(
  "an order in %s sets the payment's terms, and a check can add a fee that wasn't known before",
  async (asset, method, amount, fee) => {
    const recipient = (await createTestAccount("Bo")).shortAddress;
    const onPaid = jest.fn();
    await openOrder(asset, () => ({
      terms: { amount, recipient, memo: "Order 7", fee: "unknown" },
      checks: { verified: () => ({ fee: { subUnits: "300000", isInToken: false } }) },
      recorder: { save: () => undefined, settle: () => undefined },
      onPaid,
    }));
    // On a slow machine, other values are still missing, too.
    await screen.findByText("—");
    await pay();
    await screen.findByText("Transaction Submitted");
    // 300000 subunits are 0.03 KELV. The terms gave the fee as unknown, so this value comes from
    // the "verified" check.
    expect(screen.getByText(fee)).toBeTruthy();
    // The memo "Order 7" is sent in hexadecimal.
    expect(net.calls({ method })[0]?.body).toMatchObject({
      params: { fee: "300000", memo: "4f726465722037", recipients: [{ amount, recipient }] },
    });
    expect(onPaid).toHaveBeenCalledTimes(1);
  },
);

// The first two rows remove the order and differ in the memo. The last row keeps the order, which
// alone is enough to prevent the offer.
test.each([
  ["a friend's address", "is", { order: undefined }, 1],
  [
    "an address that needs a memo",
    "is not",
    { order: undefined, txMemo: "T3JkZXIgNw==", memo: "7" },
    0,
  ],
  ["the address of an order", "is not", {}, 0],
])("%s %s offered as a contact after a payment", async (_, __, changes, offers) => {
  for (const asset of ["KELV", "a token"] as const) {
    const { shortAddress: recipient } = await createTestAccount("Bo");
    // `recipient` applies to the token payment and `sendValue` to the KELV one, so the same object
    // serves both.
    const to = { recipient, sendValue: { address: recipient, amount: "40000000" } };
    await openOrder(asset, () => ({}), undefined, { ...to, ...changes });
    await pay();
    // Waits for the details to appear. Otherwise the rows that expect no offer would pass before
    // anything is shown.
    await screen.findByText("Transfer Date");
    expect(screen.queryAllByText(/^Save this recipient/)).toHaveLength(offers);
    // Removes the first round's screens, so that the second round's queries don't find them.
    cleanup();
  }
});

test("an order that may already be paid shows its result and doesn't offer to try again", async () => {
  // Saving the transaction ID renders the plugin again, and from then on it asks for the result
  // page.
  const useBooks = create<{ txId?: string }>()(() => ({}));
  await openOrder("a token", () => {
    const { txId } = useBooks();
    return {
      recorder: { save: ({ txid }) => useBooks.setState({ txId: txid }), settle: () => undefined },
      end: txId ? "result" : undefined,
      receipt: { txId },
    };
  });
  // The node gets the payment, but its response is lost, so the app can't know whether the order
  // is paid.
  net.next({ method: SEND, drop: true });
  await pay();
  await screen.findByText("Transaction still under processing");
  expect(screen.queryByText("Try Again")).toBeNull();
  expect(screen.getByText(new RegExp(`^${useBooks.getState().txId?.slice(0, 8)}`))).toBeTruthy();
});

test("an order's progress page stays open if the connection is lost", async () => {
  await openOrder("KELV", () => ({ staysWhenOffline: true }));
  // The delay keeps the payment running while the connection goes away and comes back.
  net.next({ method: SEND, delay: 500 });
  await pay();
  await waitFor(() => expect(sent()).toBe(1));
  // The property changes along with the event, for code that reads one or the other.
  const connection = jest.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  act(() => void window.dispatchEvent(new Event("offline")));
  connection.mockReturnValue(true);
  act(() => void window.dispatchEvent(new Event("online")));
  await screen.findByText("Transaction Submitted");
});

test("an order can make a failure final and decide where the user goes next", async () => {
  await openOrder("KELV", () => ({
    showFailure: () => ({ at: "progress", text: "Ask the shop.", canRetry: false }),
    receipt: { returnTo: { kind: "screen", route: "home" } },
  }));
  // Signing fails, so the payment ends before anything is sent.
  net.next({ method: "kelvsnp_txSign", status: 503 });
  await pay();
  await screen.findByText("Ask the shop.");
  expect(screen.queryByText("Try Again")).toBeNull();
  await press("Back to home");
  // The "Pay" button is on the screen where the test began, so finding it proves that the user is
  // back there.
  await screen.findByRole("button", { name: "Pay" });
});

test("an order that shows its result elsewhere takes the user there before the progress page is done", async () => {
  // `onPaid` changes the store, which renders the plugin again with "leave" as its end.
  const useShop = create<{ isPaid?: boolean }>()(() => ({}));
  await openOrder("KELV", () => ({
    onPaid: () => useShop.setState({ isPaid: true }),
    end: useShop().isPaid ? "leave" : undefined,
    receipt: { returnTo: { kind: "screen", route: "home" } },
  }));
  await pay();
  await screen.findByRole("button", { name: "Pay" });
  expect(sent()).toBe(1);
  expect(screen.queryByText("Transaction Submitted")).toBeNull();
});

test("a legacy account can't pay an order that has to be recorded, but can pay any other one", async () => {
  const payer = await createLegacyTestAccount();
  const recorder = { save: () => undefined, settle: () => undefined };
  // The hook returns whatever this variable holds at the time, so the second half can swap the
  // plugin without setting up the order again.
  let plugin: PaymentPlugin = { recorder };
  await openOrder("KELV", () => plugin, payer);
  await press("Continue");
  // The refusal comes right after "Continue", before the user is asked to confirm.
  await screen.findByText(/only supports DAZ accounts/);
  await press("Back");

  const onPaid = jest.fn();
  // Without a recorder there's nothing to record, and the same account can pay.
  plugin = { onPaid };
  await press("Pay");
  await pay();
  await screen.findByText("Transaction Submitted");
  await waitFor(() => expect(onPaid).toHaveBeenCalledTimes(1));
});
