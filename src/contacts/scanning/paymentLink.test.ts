/*
 * Checks the parser with two sample requests that are turned into links. A plain request must come
 * back unchanged, while a shop's request must also yield its session. The rejection cases change
 * one or two fields of the valid session, so a failure points to one rule.
 */
import { parsePaymentDeepLink } from "./paymentLink";

/**
 * The amount isn't a number, yet the link is valid, since amounts are only checked if there's a
 * session.
 */
const plain = { to: "kel1a", amount: "abc", memo: "Order 7" };
const session = {
  to: "kel1a",
  amount: "1.50",
  memo: "Order 7",
  tokenName: "KELV",
  pcQrVersion: "1",
  pcQrSessionId: "0f8fad5b-d9cb-469f-a165-70867728950e",
  pcQrNotifyToken: "t~!",
  merchantOrigin: "https://shop.example",
};
/**
 * Drops undefined parameters, so a case can remove one. An empty string stays in the link as
 * `name=`.
 */
const linkOf = (parameters: Record<string, string | undefined>) =>
  `norvane://send?${new URLSearchParams(
    Object.entries(parameters).filter((part): part is [string, string] => part[1] !== undefined),
  )}`;

test("a plain link is parsed as written", () => {
  expect(parsePaymentDeepLink(linkOf(plain))).toEqual(plain);
  // The `%` isn't followed by two hex digits, so it stays as it is, and `+` becomes a space. The
  // repeated `a` doesn't matter, as only known names must be unique.
  expect(parsePaymentDeepLink("norvane://send?to=1&amount=2&memo=50%+off&a=1&a=2")).toEqual({
    to: "1",
    amount: "2",
    memo: "50% off",
  });
  expect(parsePaymentDeepLink(`${linkOf(plain)}\r\n`)).toEqual(plain);
});

test.each([
  "norvane://send?to=1&amount=2&memo=",
  "norvane://send?to=1&amount=2&memo=3#",
  "norvane://send?to=1&amount=2&memo=3&amount=2",
  "Norvane://send?to=1&amount=2&memo=3",
  "norvane://wc?to=1&amount=2&memo=3",
])("%s isn't a valid payment link", (link) => expect(parsePaymentDeepLink(link)).toBeNull());

test("a shop's link includes its session", () => {
  expect(parsePaymentDeepLink(linkOf(session))?.pcQrSession).toEqual({
    version: 1,
    sessionId: session.pcQrSessionId,
    notificationToken: "t~!",
    merchantOrigin: "https://shop.example",
  });
  const inTokens = { ...session, tokenName: "TOVI", identifier: "ab".repeat(32) };
  expect(parsePaymentDeepLink(linkOf(inTokens))?.identifier).toBe("ab".repeat(32));
  const here = { ...session, merchantOrigin: "http://localhost:8100" };
  expect(parsePaymentDeepLink(linkOf(here))?.pcQrSession).toBeTruthy();
});

// `0.0` is well formed but not above zero. An empty `identifier` still counts as present, which
// KELV doesn't allow. Browsers write the origin without `/` or `:443`.
test.each([
  { amount: "0x10" },
  { amount: "0.0" },
  { amount: ".5" },
  { amount: "-1" },
  { tokenName: "kelv" },
  { tokenName: undefined },
  { identifier: "" },
  { tokenName: "TOVI", identifier: "AB".repeat(32) },
  { pcQrVersion: "2" },
  { pcQrVersion: undefined },
  { pcQrSessionId: session.pcQrSessionId.toUpperCase() },
  { pcQrNotifyToken: "a b" },
  { merchantOrigin: "https://shop.example/" },
  { merchantOrigin: "https://shop.example:443" },
  { merchantOrigin: "http://shop.example" },
  { merchantOrigin: "https://ada@shop.example" },
  { merchantOrigin: "shop" },
])("a shop's link with %j is rejected", (change) => {
  expect(parsePaymentDeepLink(linkOf({ ...session, ...change }))).toBeNull();
});

test("an invalid escape sequence makes a shop's link invalid", () => {
  // `URLSearchParams` would accept the lone `%`, so the raw query is tested, including parameters
  // that are otherwise ignored.
  expect(parsePaymentDeepLink(`${linkOf(session)}&a=%`)).toBeNull();
});
