/*
 * Renders the KELV payment form inside the providers it needs and drives it through its labelled
 * fields and buttons, as a user would. Every test goes through `openForm`, which makes one stored
 * account active and returns the mocked `navigate`. The tests then check what `navigate` received,
 * which texts have the alert role, or what a field holds. The user and payment stores outlive a
 * single render, so the account is written again on each opening, and the test that stores a shop
 * request clears it at its end.
 */
import { NavigationContext } from "@react-navigation/native";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { QueryProvider } from "@/base/query/QueryProvider";
import { useUserStore } from "@/user/accounts/useUserStore";
import { useMiningPaymentStore, type MerchantPayRequest } from "@/user/useMiningPaymentStore";
import type { CurrentStatus } from "../../accounts/currentStatus";
import { SendForm } from "./SendForm";

/**
 * An eight-character prefix and 128 hex digits. The digits include letters, so changing their case
 * really changes the text.
 */
const RECIPIENT = `kel01007${"a1".repeat(64)}`;
const account = { name: "Ada", networkMode: "MAIN_NET", shortAddress: RECIPIENT };

/** In sub-units: a balance of 3 KELV, of which one payment can spend 1. */
const STATUS: CurrentStatus = {
  totalBalance: "30000000",
  availableBalance: "30000000",
  pendingBalance: "0",
  txMaxSpendable: "10000000",
};

/** Null means that the status couldn't be loaded. */
function openForm(
  status: CurrentStatus | null = STATUS,
  addressBook?: { nickname: string; address: string },
) {
  // Has to come before `render`, because the form reads the active account on its first render to
  // get the default fee and to check the recipient.
  useUserStore.setState({ accounts: [account], activeUser: "Ada" });
  const navigate = jest.fn();
  render(
    <SafeAreaProvider>
      <QueryProvider>
        <NavigationContext value={{ navigate } as never}>
          <SendForm
            status={status ?? undefined}
            hasStatusFailed={!status}
            formattedBalance="3.00 KELV"
            header={null}
            addressBook={addressBook}
          />
        </NavigationContext>
      </QueryProvider>
    </SafeAreaProvider>,
  );
  return navigate;
}
/**
 * Replaces the whole text of the field in one change event; it doesn't append to what is there.
 */
const type = (field: string, text: string) =>
  fireEvent.change(screen.getByLabelText(field), { target: { value: text } });
const press = (name: string | RegExp) => fireEvent.click(screen.getByRole("button", { name }));
/**
 * Gives an empty array if there is no message, so a test can also assert that nothing is reported.
 */
const messages = () => screen.queryAllByRole("alert").map((message) => message.textContent);

test("a field keeps the focus when the browser scrolls it into view", () => {
  openForm();
  const field = screen.getByLabelText("Amount of KELV");
  field.focus();
  // Fires a scroll event on every ancestor up to the root, so a scroll handler at any level that
  // took the focus away would be noticed.
  for (let part = field.parentElement; part; part = part.parentElement) fireEvent.scroll(part);
  expect(document.activeElement).toBe(field);
});

test("the summary gets the typed recipient and amount in normalized form", () => {
  const navigate = openForm();
  // The text mixes invisible direction marks, spaces, a `0x` prefix, a line break after 40
  // characters, and capitals. The field's change handler removes only the whitespace; the rest has
  // to be gone by the time `sendValue` is built.
  type(
    "Recipient's address",
    `\u2068 0x${RECIPIENT.slice(0, 40)}\n${RECIPIENT.slice(40).toUpperCase()} \u2069`,
  );
  // The decimal comma must arrive as a point: "0,57" becomes "0.57", which is 5700000 sub-units.
  // The untouched fee is the default of 0.02 KELV, or 200000 sub-units.
  type("Amount of KELV", "0,57");
  press("Send");
  expect(navigate).toHaveBeenCalledWith(
    "transactionSummary",
    expect.objectContaining({
      amount: "0.57",
      gasFee: "200000",
      sendValue: { address: RECIPIENT, amount: "5700000" },
    }),
  );
});

test("a payment carries the shop's memo only if it goes to the shop that requested it", () => {
  // The memo has letters outside ASCII, so the check below also covers its encoding as UTF-8
  // before Base64.
  const asked = { to: RECIPIENT, tokenName: "KELV", amount: "0.5", memo: "Grüße 7" };
  const { setPendingRequest, clear } = useMiningPaymentStore.getState();
  setPendingRequest(asked as MerchantPayRequest);
  const navigate = openForm(STATUS, { nickname: "Shop", address: RECIPIENT });
  expect(screen.getByLabelText<HTMLInputElement>("Amount of KELV").value).toBe("0.5");
  press("Send");
  // The new request names another recipient, so it no longer matches the form's address. The
  // amount of 0.5 stays in the field, and the second press still navigates, but without a memo.
  act(() => setPendingRequest({ ...asked, to: "kel1other" } as MerchantPayRequest));
  press("Send");
  const txMemo = Buffer.from("Grüße 7").toString("base64");
  expect(navigate.mock.calls.map(([, { txMemo: memo }]) => memo as unknown)).toEqual([
    txMemo,
    undefined,
  ]);
  clear();
});

test("Max leaves enough for the fee, and pressing Send with more than that shows an error", () => {
  const navigate = openForm();
  type("Recipient's address", RECIPIENT);
  // 0.99 is below the 1 KELV that one payment can spend, but with the fee of 0.02 it comes to
  // 1.01. The form says nothing about this until "Send" is pressed.
  type("Amount of KELV", "0.99");
  expect(messages()).toEqual([]);
  press("Send");
  expect(messages()).toEqual(["Insufficient balance to cover the gas fee."]);
  press("Max");
  expect(screen.getByLabelText<HTMLInputElement>("Amount of KELV").value).toBe("0.98");
  // The error belongs to the rejected amount of 0.99, so it disappears once the field holds 0.98.
  expect(messages()).toEqual([]);
  expect(navigate).not.toHaveBeenCalled();
  press("Send");
  expect(navigate).toHaveBeenCalledTimes(1);
});

// In each case 1.01 is more than `txMaxSpendable` allows. Only the total, available and pending
// balances differ, and they decide which explanation the user gets.
test.each([
  ["one payment can't spend that much", STATUS, "You have exceeded your spendable amount."],
  ["the balance is too low", { ...STATUS, totalBalance: "10000000" }, "Insufficient KELV balance"],
  [
    "part of the balance is pending",
    { ...STATUS, availableBalance: "10000000", pendingBalance: "20000000" },
    "The most you can use now is 1 KELV.",
  ],
])("if an amount is too high, the form explains that %s", (_, status, message) => {
  openForm(status);
  type("Amount of KELV", "1.01");
  expect(messages()).toEqual([expect.stringContaining(message)]);
});

test("a saved contact whose address is invalid on this network is rejected with a message", () => {
  // Only the first match is replaced, so the prefix becomes `kel01207` while the length and the
  // other digits stay the same.
  const navigate = openForm(STATUS, { nickname: "Bo", address: RECIPIENT.replace("010", "012") });
  type("Amount of KELV", "0.5");
  press("Send");
  expect(messages()).toEqual(["Invalid recipient's address"]);
  expect(navigate).not.toHaveBeenCalled();
});

test("an unknown balance isn't reported as too low", () => {
  openForm(null);
  type("Amount of KELV", "1");
  // The amount still has a problem, which disables the button, but the message blames the
  // connection instead of the balance.
  expect(messages()).toEqual([expect.stringContaining("Network connection is unstable.")]);
  expect(screen.getByRole("button", { name: "Send" }).getAttribute("aria-disabled")).toBe("true");
});

test("a fee that's too low is rejected, a very high one causes a warning, and an empty one becomes the default again", () => {
  openForm();
  press(/^Gas fee/);
  const field = screen.getByRole("textbox", { name: "Gas fee" });
  fireEvent.change(field, { target: { value: "0.019" } });
  expect(messages()).toEqual(["Gas fee must be no less than 0.02 KELV."]);
  fireEvent.change(field, { target: { value: "0.2" } });
  expect(messages()).toEqual([expect.stringContaining("over 10× the default (0.02 KELV)")]);
  // An empty fee is kept while the user is editing, so the field can be cleared and retyped. Only
  // leaving the field brings back the default.
  fireEvent.change(field, { target: { value: "" } });
  fireEvent.blur(field);
  expect(screen.getByRole<HTMLInputElement>("textbox", { name: "Gas fee" }).value).toBe("0.02");
});
