import {
  getNorvaneRecipientAddressTypeKey,
  getNvtRecipientErrorKey,
} from "@/base/addresses/recipient";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { i18n } from "@/i18n/i18n";
import { cleanAmount, maxAmountText } from "@/send/form/typedAmount";
import type { UserAccount } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import { getDefaultGasFee, getGasFeeTooLowKey, withCurrentMinimum } from "./feeRules";
import { canSubmit, createSendFormSchema, isHighFee, maxAfterFee } from "./sendRules";
import { formatChangePendingAmount, spendShortfallKind } from "./shortfall";

const address = (prefix: string, digits = 128) => prefix + "a1".repeat(digits / 2);
const accountAt = (prefix: string): UserAccount => ({ name: "A", shortAddress: address(prefix) });
const [legacy, shielded, transparent] = ["kel1", "kel01005", "kel01007"].map(accountAt);

const configure = (document: object) => useServerConfigStore.getState().setServerConfig(document);
beforeEach(() => {
  configure({});
  useUserStore.setState({ currentAccountNetworkMode: "MAIN_NET" });
});

test.each([
  ["no account", undefined, "0.02", "0.03"],
  ["a legacy account", legacy, "0.1", "0.1"],
  ["a shielded account", shielded, "0.04", "0.05"],
  ["a transparent account", transparent, "0.02", "0.03"],
])(
  "the remote configuration sets the default fee, except for legacy accounts: %s",
  (_, account, builtIn, configured) => {
    expect(getDefaultGasFee(account)).toBe(builtIn);
    configure({ defaultGasFee: 0.03, defaultGasFeeShielded: "0.05" });
    expect(getDefaultGasFee(account)).toBe(configured);
  },
);

test("the message about a low fee shows the current minimum, with the decimal separator of its language", () => {
  configure({ defaultGasFee: 0.035 });
  const text = i18n.t(getGasFeeTooLowKey(transparent!));
  expect(withCurrentMinimum(text, transparent)).toBe("Gas fee must be no less than 0.035 KELV.");
  expect(withCurrentMinimum("mindestens 0,02 KELV", transparent)).toBe("mindestens 0,035 KELV");
});

const good = { address: address("kel1"), amount: "1.5", fee: "0.02" };
test.each([
  ["nothing wrong", {}, undefined],
  ["the whole balance", { amount: "10.0000001" }, undefined],
  ["an address with capital letters and 0x", { address: ` 0x${address("KEL1")} ` }, undefined],
  ["no address", { address: "" }, "wallet:createAccount.emptyField"],
  [
    "an address that is too short",
    { address: good.address.slice(1) },
    "wallet:send.invalidAddress",
  ],
  ["another network's address", { address: address("kel3") }, "wallet:send.invalidAddress"],
  ["no amount", { amount: "" }, "wallet:send.amountMustBePositive"],
  ["more than the balance", { amount: "10.0000002" }, "wallet:send.insufficientBalance"],
  ["no fee", { fee: "" }, "wallet:createAccount.emptyField"],
  ["letters as the fee", { fee: "abc" }, "wallet:send.gasFeeMustBePositive"],
  ["a low fee", { fee: "0.0199" }, "wallet:send.gasFeeMustBeNoLessThanTransparent"],
])("the send form checks a payment with %s", (_, change, message) => {
  const problems = createSendFormSchema("10.0000001", transparent).problemsOf({
    ...good,
    ...change,
  });
  expect(Object.values(problems).filter(Boolean)).toEqual(message ? [message] : []);
});

test("the testnet accepts only its own addresses, and user-added networks accept mainnet addresses", () => {
  const accepts = (networkMode: string, prefix: string) => {
    useUserStore.setState({ currentAccountNetworkMode: networkMode });
    const form = { ...good, address: address(prefix) };
    return createSendFormSchema("10").problemsOf(form).address === undefined;
  };
  expect(accepts("TEST_NET_2", "kel3")).toBe(true);
  expect(accepts("TEST_NET_2", "kel1")).toBe(false);
  expect(accepts("Home", "kel01006")).toBe(true);
});

test.each([
  ["kel1", "legacyAddress", "nvtUnsupportedLegacyAddress"],
  ["kel01205", "fullPrivacyAddress", "nvtUnsupportedShieldedAddress"],
  ["kel01006", "pseudonymAddress", undefined],
  ["kel01207", "pseudonymAddress", undefined],
  ["kel9", undefined, "invalidAddress"],
])(
  "an address starting with %s has the type %s and, for tokens, the error %s",
  (prefix, kind, refusal) => {
    const key = (name?: string) => name && `wallet:send.${name}`;
    expect(getNorvaneRecipientAddressTypeKey(address(prefix))).toBe(key(kind));
    expect(getNvtRecipientErrorKey(address(prefix))).toBe(key(refusal));
  },
);

const figures = { required: "150", spendable: 100, available: 120n, total: "200", pending: "50" };
test.each([
  ["part of the balance is pending", {}, "change"],
  ["the total balance is too small", { total: "140" }, "total"],
  ["nothing is pending", { pending: "0" }, "cap"],
  ["the available amount is missing", { available: "" }, "cap"],
  ["the total is missing", { total: undefined }, "cap"],
])("a balance shortfall is explained correctly if %s", (_, change, kind) => {
  expect(spendShortfallKind({ ...figures, ...change })).toBe(kind);
});

test.each([
  ["123456789", 10_000_000, "12.3456"],
  ["5", 0, "0"],
  ["", 1, "0"],
])("%p sub-units, at %p per unit, are shown as %p", (spendable, divisor, text) => {
  expect(formatChangePendingAmount(spendable, divisor)).toBe(text);
});

test.each([
  ["12,5", 4, "12.5"],
  ["1.2.3", 4, "1.23"],
  ["0.123456", 4, "0.1234"],
  ["1,23456", 4, "1.2345"],
  ["1,234", 4, "1.234"],
  ["$1,234.50", 4, "1234.50"],
  ["1,234,567", 4, "1234567"],
  ["1,234", 0, "1234"],
  ["1.234,56 €", 4, "1234.56"],
  ["1.234.567", 4, "1234567"],
  ["1.234", 4, "1.234"],
  ["1 304,53", 4, "1304.53"],
  ["1。5", 4, "1.5"],
  ["１２，５", 4, "12.5"],
  ["٣٫٥", 4, "3.5"],
  ["1.5e-3", 4, "0.0015"],
  ["a 1 b.", 4, "1"],
  ["Rs. 500", 4, "500"],
  ["$1,500.-", 4, "1500.00"],
  ["Rs. 1,00,000.50", 4, "100000.50"],
  ["12 KELV", 0, "12"],
  ["1.5", 0, "1."],
])("typing %p into a field with %p decimals gives %p", (typed, precision, amount) => {
  expect(cleanAmount(typed, precision)).toBe(amount);
});

test.each([
  ["12.345,6", "12.3456", "12.3456"],
  ["1,234.5", "1234.5", "1234.5"],
  ["12..5", "12.5", "12.5"],
  ["12.345,6", "7.5", "12345.6"],
  ["0.05 BTC ($4,500)", "7.5", "7.5"],
  ["1e5", "15", "15"],
  ["BTC.05", "7.5", "7.5"],
  ["5\t200", "7.5", "7.5"],
])("entering %p in a field that contained %p gives %p", (typed, before, amount) => {
  expect(cleanAmount(typed, 4, before)).toBe(amount);
});

test.each([
  ["5.5", 0, "5."],
  ["5,5", 0, "5."],
  ["12.345", 2, "12.34"],
  [".5", 2, ".5"],
])("%p typed key by key into a field with %p decimals gives %p", (keys, precision, amount) => {
  const type = (before: string, key: string) => cleanAmount(before + key, precision, before);
  expect(keys.split("").reduce(type, "")).toBe(amount);
  expect(cleanAmount("1.923", 2, "1.23")).toBe("1.23");
});

test.each([
  ["0.98009", "0.98"],
  ["12", "12"],
  ["0.00001", undefined],
  ["0", undefined],
])("a maximum of %p is filled in as %p", (most, amount) => {
  expect(maxAmountText(most, 4)).toBe(amount);
});

test("the maximum amount leaves room for the fee, and ten times the usual fee counts as high", () => {
  expect(maxAfterFee("1", "0.02")).toBe("0.98");
  expect(maxAfterFee("0.01", "0.02")).toBe("0");
  expect([isHighFee("0.2", "0.02"), isHighFee("0.19", "0.02")]).toEqual([true, false]);
});

test.each([
  ["that is complete", {}, false, true],
  ["without an amount", { amount: "" }, false, false],
  ["with an amount that is too large", { amount: "11" }, false, false],
  ["with a low fee", { fee: "0.001" }, false, false],
  ["with a low fee, to a contact", { fee: "0.001" }, true, false],
  ["with an amount that is too large, to a contact", { amount: "11" }, true, true],
  ["without an address", { address: "" }, false, false],
  ["with an invalid address", { address: "kel" }, false, true],
])('"Send" is enabled or disabled correctly for a form %s', (_, change, isContact, isReady) => {
  const values = { ...good, ...change };
  const problems = createSendFormSchema("10", transparent).problemsOf(values);
  expect(canSubmit(values, problems, isContact)).toBe(isReady);
});
