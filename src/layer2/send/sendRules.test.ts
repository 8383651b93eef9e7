import {
  createSendVexaFormSchema,
  getVexaSendAmountPrecision,
  getVexaSendMaxAmount,
  getVexaSendRemainingBalance,
  hasInsufficientVexaGas,
  isVexaSendDisabled,
} from "./sendRules";

const CASED = "0x9858EfFD232B4033E47d90003D41EC34EcaEda94";

test("the maximum amount leaves room for the fee, and never has too many decimal places", () => {
  const coins = {
    availableBalance: "1.00005",
    estimatedFee: "0.000021",
    isNativeAsset: true,
    amountPrecision: 4,
  };
  expect(getVexaSendMaxAmount(coins)).toBe("1");
  expect(getVexaSendRemainingBalance({ ...coins, amount: "0,5" })).toBe("0.5");
  expect(getVexaSendMaxAmount({ ...coins, availableBalance: "0.000021" })).toBe("0");
  const tokens = { ...coins, isNativeAsset: false, amountPrecision: 6, availableBalance: "7.50" };
  expect(getVexaSendMaxAmount(tokens)).toBe("7.5");
  expect([true, false].map((isNative) => getVexaSendAmountPrecision(isNative, 18))).toEqual([4, 6]);
  expect(getVexaSendAmountPrecision(false, 2)).toBe(2);
  expect(["0.000021", "0.00002"].map((b) => hasInsufficientVexaGas(b, "0.000021"))).toEqual([
    false,
    true,
  ]);
});

test.each([
  ["", "wallet:createAccount.emptyField"],
  [CASED, undefined],
  [CASED.toLowerCase(), undefined],
  [`0x${"1".repeat(40)}`, undefined],
  [CASED.replace("E", "e"), "vexa:send.invalidAddress"],
  [`0x${CASED.slice(2).toUpperCase()}`, "vexa:send.invalidAddress"],
  ["0x12", "vexa:send.invalidAddress"],
])("recipient %p has the error %p", (address, problem) => {
  const { problemsOf } = createSendVexaFormSchema("10", 4);
  expect(problemsOf({ address, amount: "1" }).address).toBe(problem);
});

test.each([
  ["", "vexa:send.amountRequired", true],
  ["one", "vexa:send.invalidAmount", true],
  ["0", "vexa:send.invalidAmount", true],
  ["10", undefined, false],
  ["10.0001", "vexa:send.amountExceedsBalance", true],
  ["1.00001", "vexa:send.invalidAmount", true],
  ["1,5", undefined, false],
])("amount %p has the error %p", (amount, problem, isDisabled) => {
  const values = { address: CASED, amount };
  const errors = createSendVexaFormSchema("10", 4).problemsOf(values);
  expect(errors.amount).toBe(problem);
  expect(isVexaSendDisabled({ errors, maxAmount: "10", values })).toBe(isDisabled);
});
