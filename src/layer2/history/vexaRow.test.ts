import { coinMove, coinRecipient, amountWithSign, tokenMove, typeText, typeTitle } from "./vexaRow";

const own = "0x7D577a597B2742b498Cb5Cf0C26cDCD726d39E6e";
const from = { hash: own.toLowerCase() };
const stranger = { hash: `0x${"1".repeat(40)}` };

test.each([
  ["coins are rounded", "1234567890000000000000", "-1,234.56789"],
  ["half a millionth is rounded up", "500000000000", "-0.000001"],
  ["an amount that isn't a whole number of wei counts as 0", "1.5", "-0.00"],
  ["a missing amount counts as 0", undefined, "-0.00"],
])("%s", (_, value, shown) => {
  expect(amountWithSign(coinMove({ from, value }, own))).toBe(shown);
});

test.each([
  ["a token can have no decimals", { value: "5", decimals: 0 }, "+5.00"],
  ["the smallest amount with six decimals is shown", { value: "1", decimals: 6 }, "+0.000001"],
  ["tokens are rounded down", { value: "1999999999999", decimals: 18 }, "+0.000001"],
  ["digits are grouped", { value: "1234567890000000000000", decimals: 18 }, "+1,234.56789"],
  ["if the decimals are missing, the amount is shown as is", { value: "1500" }, "+1,500.00"],
  ["an unreadable amount counts as 0", { value: "five", decimals: 6 }, "+0"],
])("%s", (_, total, shown) => {
  expect(amountWithSign(tokenMove({ from: stranger, total }, own))).toBe(shown);
});

test("only reverted transactions count as failed, not unconfirmed ones", () => {
  const failed = [undefined, "ok", "error"].map(
    (status) => coinMove({ from, status }, own).isFailed,
  );
  expect(failed).toEqual([false, false, true]);
});

test.each([
  ["coins", { value: "1", transaction_types: ["coin_transfer"] }, stranger.hash],
  ["tokens", { value: "1", transaction_types: ["contract_call", "token_transfer"] }, undefined],
  ["tokens before they're mined", { value: "0", transaction_types: ["contract_call"] }, undefined],
])("only a payment of coins names its recipient: %s", (_, transaction, recipient) => {
  expect(coinRecipient({ to: stranger, ...transaction })).toBe(recipient);
});

test("transaction types are shown as readable text", () => {
  expect(
    [["coin_transfer"], ["contract_call", "coin_transfer"], [], undefined].map(typeTitle),
  ).toEqual(["Transfer", "Contract Call", undefined, undefined]);
  expect([typeText(["coin_transfer"], true), typeText([], false)]).toEqual([
    "coin transfer",
    "receive",
  ]);
});
