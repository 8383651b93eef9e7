/*
 * Checks how a payment is judged and prepared before the summary opens. The table runs
 * plainLinkProblem with coins, with tokens and with a token of unknown scale. The other tests
 * cover the fallback fee and the parameters for a payment in KELV, where the result of reviewFee
 * goes into kelvSummaryParams.
 */
import type { Coins } from "@/base/amounts/kelv";
import { serviceAddress } from "../../../localnet/mainChain/testCoins";
import { plainLinkProblem } from "./plainLink";
import { kelvSummaryParams, reviewFee } from "./summaryParams";

const to = serviceAddress("main", "merchant");
const [inKelv, inTokens] = [
  { isToken: false, unitScale: 1e7 },
  { isToken: true, unitScale: 100 },
];
const NO_AMOUNT = "wallet:paymentSend.orderUnavailable";

// At a scale of 1e7, 0.00000001 comes to 0.1 sub-units, and so does 0.001 at a scale of 100.
// Neither is whole, so both are refused. Without a scale, the default of 10 ** 15 turns 0.001 into
// 10 ** 12, which passes.
test.each([
  ["valid details", { to, amount: "1.5" }, inKelv, undefined],
  ["letters as the amount", { to, amount: "abc" }, inKelv, NO_AMOUNT],
  ["a hexadecimal amount", { to, amount: "0x10" }, inKelv, NO_AMOUNT],
  ["too many decimals", { to, amount: "0.00000001" }, inKelv, NO_AMOUNT],
  ["too many decimals for the token", { to, amount: "0.001" }, inTokens, NO_AMOUNT],
  ["a token that hasn't loaded yet", { to, amount: "0.001" }, { isToken: true }, undefined],
  ["an amount of 0", { to, amount: "0" }, inKelv, NO_AMOUNT],
  [
    "another network's address",
    { to: serviceAddress("test", "merchant"), amount: "1" },
    inKelv,
    "wallet:send.invalidAddress",
  ],
  [
    "a token for an address that can't receive any",
    { to: `kel1${"a".repeat(128)}`, amount: "1" },
    inTokens,
    "wallet:send.nvtUnsupportedLegacyAddress",
  ],
])("finds the right problem, if any, in a plain link with %s", (_, payment, asset, problem) => {
  expect(plainLinkProblem(payment, "MAIN_NET", asset)).toBe(problem);
});

test("without a valid estimate, a payment gets the account's usual fee", () => {
  const usual = "0.02" as Coins;
  // None of these is a whole number above 0, so the usual fee applies: 0.02 coins at 1e7 sub-units
  // each make 200000.
  for (const unknown of [undefined, "0", "1.5", "abc"]) {
    expect(reviewFee(unknown, usual)).toBe("200000");
  }
  expect(reviewFee("300000", usual)).toBe("300000");
});

test("a memo with special characters reaches the payment unchanged", () => {
  const { txMemo, sendValue } = kelvSummaryParams(
    { to, amount: "0.3", memo: "Grüße 7" },
    reviewFee("300000", "0.02" as Coins),
  );
  expect(Buffer.from(txMemo ?? "", "base64").toString()).toBe("Grüße 7");
  expect(sendValue.amount).toBe("3000000");
});
