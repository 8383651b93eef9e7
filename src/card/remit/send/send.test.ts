/*
 * Tests the functions behind the send form: parsing and checking amounts, the comma rule, the
 * check of the total, the fields that the app fills in, and the labels. The amount cases are
 * tables of inputs and expected results. No component is rendered.
 */
import type { BrelRemitCorridorRecord, BrelRemitFieldRecord } from "../../client/remitCalls";
import { beneficiaryLabel, corridorOptionLabel } from "./corridorLabels";
import {
  remitSubUnits,
  typedRemitAmount,
  validateReceiverAmount,
  validateRemitTotal,
} from "./remitAmounts";
import { readOnlySendRows, serverOwnedValues } from "./sendFormFields";

/**
 * A bank corridor without limits. A test passes the fields that it wants to add or replace.
 */
const corridor = (payout_currency: string, more: Partial<BrelRemitCorridorRecord> = {}) => ({
  payout_currency,
  transfer_type_id: "1",
  payout_method_id: "bank",
  payout_method: "Bank",
  ...more,
});

// Fractions of a sub-unit are refused, not rounded: 1.005 at 100 would be 100.5. Signs, commas and
// exponents don't match the number pattern, while a lone point matches it but isn't a number above
// 0.
test.each([
  ["1.5", 100, "150"],
  [" 1. ", 100, "100"],
  [".5", 10, "5"],
  ["1.005", 100, undefined],
  ["0.00", 100, undefined],
  ["-1", 100, undefined],
  ["1,000", 100, undefined],
  ["1e3", 100, undefined],
  [".", 100, undefined],
])("converts %s tokens at %d sub-units each to %s", (amount, unitScale, subUnits) => {
  expect(remitSubUnits(amount, unitScale)).toBe(subUnits);
});

// Limits are inclusive, so 50 passes when both are 50, and "0" or "" means no limit. Precision
// goes by the digits typed: "10.500" fails although it equals "10.50".
test.each([
  ["jpy", "1000.5", {}, "amountPrecision"],
  ["USD", "10.50", {}, undefined],
  ["USD", "10.500", {}, "amountPrecision"],
  ["USD", "1,000", {}, "amountInvalid"],
  ["USD", "1", { min_quota: "0", max_quota: "" }, undefined],
  ["USD", "50", { min_quota: "50", max_quota: "50" }, undefined],
  ["USD", "49.99", { min_quota: "50" }, "amountMin"],
  ["USD", "50.01", { max_quota: "50" }, "amountMax"],
  ["USD", " ", {}, "required"],
])("the error for %s %s with the limits %o is %s", (currency, amount, bounds, key) => {
  const error = validateReceiverAmount({ enabled: true }, corridor(currency, bounds), amount);
  // Keeps an expected undefined as it is, instead of turning it into the text
  // "remit:validation.undefined".
  expect(error?.key).toBe(key && `remit:validation.${key}`);
  // Without the enabled flag, this error comes first, even if the amount is blank or invalid.
  expect(validateReceiverAmount({}, corridor(currency), amount)?.key).toBe(
    "remit:validation.disabled",
  );
});

// A comma becomes a point only if it alone was inserted or replaced a selection, as when "125"
// becomes "1,25". Going from "100" to "1,000" adds more than that, so the comma stays and
// validation rejects it.
test.each([
  ["12,", "12", "12."],
  ["1,25", "125", "1.25"],
  [",", "125", "."],
  ["1,000", "", "1,000"],
  ["1,000", "100", "1,000"],
  ["١٢٫٥", "", "12.5"],
])("changing an amount to %p from %p gives %p", (typed, before, amount) => {
  expect(typedRemitAmount(typed, before)).toBe(amount);
});

test("the total must be a whole number of sub-units that the account can spend", () => {
  const problem = (total: string, spendable: string) =>
    validateRemitTotal(total, spendable, "100")?.key;
  // 12.345 at 100 sub-units each is 1234.5, so the total fails before it is compared with the
  // balance.
  expect(problem("12.345", "100")).toBe("remit:validation.amountUnitScale");
  expect(problem("12.35", "12.34")).toBe("remit:validation.amountOverSpendable");
  // A total equal to the whole balance is allowed.
  expect(problem("12.35", "12.35")).toBeUndefined();
});

test("the app fills in the corridor's and the quote's fields, but no fixed values and no order number", () => {
  const names = [
    "payoutCurrency",
    "transferType",
    "payoutMethod",
    "transferAmount",
    "merchantOrderNo",
  ];
  // The names have spaces around them to show that they are trimmed. The fixed "3" keeps
  // transferType out of both results below, although the corridor has a transfer type.
  const items: BrelRemitFieldRecord[] = names.map((name) => ({
    field_name: ` ${name} `,
    fixed_value: name === "transferType" ? "3" : undefined,
    select_values: name === "payoutMethod" ? [{ valueId: "bank", value: "Account" }] : undefined,
  }));
  const quote = { receiver_gets: "1234.565", payout_currency: "PHP" };
  // The quote's 1234.565 is rounded to two decimals, and the payout method is given by its ID.
  expect(serverOwnedValues(items, corridor("PHP"), quote)).toEqual({
    payoutCurrency: "PHP",
    payoutMethod: "bank",
    transferAmount: "1234.57",
  });
  // The rows show the option's text "Account" instead of the ID "bank". Without a quote, the
  // amount's row exists but is empty.
  expect(readOnlySendRows(items, corridor("PHP"), undefined)).toEqual({
    payoutCurrency: { text: "PHP" },
    payoutMethod: { text: "Account" },
    transferAmount: {},
  });
});

test("labels name the payout method only if currencies repeat, and unnamed payees get a placeholder", () => {
  // The spaces around the first currency must not hide that it repeats the second.
  const all = [corridor(" PHP "), corridor("PHP", { payout_method: "Wallet" }), corridor("USD")];
  expect(all.map((one) => corridorOptionLabel(one, all))).toEqual([
    "PHP · Bank",
    "PHP · Wallet",
    "USD",
  ]);
  expect(beneficiaryLabel({ id: "1", label: " ", account_last4: "" }, "Unnamed")).toBe("Unnamed");
});
