/*
 * Runs the review screen against a local network with a test shop, from opening a link to the
 * state of the "Confirm Payment" button and, in the last test, on to a failed payment. Each test
 * creates an account first, then an order whose link becomes the screen's parameters. Node errors
 * are set up with net.next before the step that should meet them.
 */
import { act, fireEvent, screen, waitFor } from "@testing-library/react";
import { PrivacyLevel } from "@/base/config/constants";
import { toast } from "@/base/toast/toast";
import { NODE_ERROR } from "@/chain/node/methods";
import { lazyOrderPlugin, setOrderPlugins } from "@/chain/payment/confirm/orderPlugin";
import { parsePaymentDeepLink } from "@/contacts/scanning/paymentLink";
import { createTestAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { createShopper } from "../../../tools/test/merchant";
import { openPaymentScreens, press } from "../../../tools/test/paymentScreens";
import { usePcQrPlugin } from "../pcQr/usePcQrPlugin";

const net = localNetwork();

beforeEach(() => {
  for (const level of ["log", "warn", "error"] as const) {
    jest.spyOn(console, level).mockImplementation(() => undefined);
  }
});
afterEach(() => jest.restoreAllMocks());

/**
 * The button is already there while the checks run, only disabled, so finding it isn't enough.
 * This waits until aria-disabled is no longer "true"; a missing attribute counts as enabled.
 */
const canConfirm = async () => {
  const button = await screen.findByRole("button", { name: "Confirm Payment" });
  await waitFor(() => expect(button.getAttribute("aria-disabled")).not.toBe("true"));
};

test("an order that arrives while the user reviews a plain link replaces it, and can be paid", async () => {
  await createShopper();
  const { link } = net.merchant.order({ amount: "3" });
  // Both links come from one order. Cutting off everything from "&pcQr" makes the first a plain
  // link, and its amount of 2 tells it apart from the real order of 3.
  const links = [link.replace(/&pcQr.*$/, "").replace("amount=3", "amount=2"), link];
  openPaymentScreens(() => ({
    name: "paymentSend",
    params: parsePaymentDeepLink(links.shift() ?? "") ?? {},
  }));
  await press("Pay");
  await screen.findByText("2 KELV");
  await canConfirm();
  await act(async () => fireEvent.click(screen.getByText("Pay")));
  await screen.findByText("3 KELV");
  await canConfirm();
  // If state of the first request survived, its amount could still be on the screen next to the
  // new one.
  expect(screen.queryByText("2 KELV")).toBeNull();
});

test("Retry reloads a token that failed to load", async () => {
  await createShopper();
  const { link } = net.merchant.order({ currency: "TOVI", amount: "3" });
  net.next({ method: "kelvsnp_nvtView", times: 2, rpcError: { code: -32000, message: "no" } });
  openPaymentScreens(() => ({ name: "paymentSend", params: parsePaymentDeepLink(link) ?? {} }));
  await press("Pay");
  await screen.findByText(/Unable to check your spendable balance/);
  await press("Retry");
  await canConfirm();
  expect(screen.queryByText(/Unable to check/)).toBeNull();
});

test("a fully private account is told that it can't pay in tokens, without asking the node for the token", async () => {
  const account = await createTestAccount();
  await createShopper({ ...account, privacyLevel: PrivacyLevel.fullPrivacy });
  const { link } = net.merchant.order({ currency: "TOVI", amount: "3" });
  openPaymentScreens(() => ({ name: "paymentSend", params: parsePaymentDeepLink(link) ?? {} }));
  await press("Pay");
  await screen.findByText("This token can't be sent from this account.");
  const button = await screen.findByRole("button", { name: "Confirm Payment" });
  expect(button.getAttribute("aria-disabled")).toBe("true");
  // Trying again can't help an account that isn't able to send the token, so the screen must not
  // offer it.
  expect(screen.queryByRole("button", { name: "Retry" })).toBeNull();
  expect(net.calls({ method: "kelvsnp_nvtView" })).toEqual([]);
});

test("a user with too little KELV for a QR order is told so, not that the order can't be verified", async () => {
  await createShopper();
  const showToast = jest.spyOn(toast, "show").mockImplementation(() => undefined);
  setOrderPlugins({ pcQr: lazyOrderPlugin(async () => usePcQrPlugin) } as never);
  const { link } = net.merchant.order({ amount: "3" });
  openPaymentScreens(() => ({ name: "paymentSend", params: parsePaymentDeepLink(link) ?? {} }));
  await press("Pay");
  await canConfirm();
  await press("Confirm Payment");
  // The error is set up only now, after the order has passed its checks, so that it hits the
  // making of the transaction and not the review.
  const rpcError = { code: NODE_ERROR.NO_KELV_FOR_FEE, message: "no" };
  net.next({ method: "kelvsnp_txMake", rpcError, times: 9 });
  await press("Continue");
  await press("Confirm");
  await waitFor(() => expect(JSON.stringify(showToast.mock.calls)).toMatch(/KELV/));
  // The fee error must keep its own message on its way through the QR plugin.
  expect(JSON.stringify(showToast.mock.calls)).not.toContain("Unable to verify");
});
