import { getToviBalanceError, getToviGasFee } from "./toviBalance";
import { getToviNvtGasBalanceError, getToviPaymentIdentifier } from "./toviPaymentRules";

test.each([
  ["covered", ["100", "100", "200000", "0.02"], undefined],
  ["one sub-unit short", ["101", "100", "200000", "0.02"], "insufficient"],
  ["too little KELV for the fee", ["100", "100", "199999", "0.02"], "insufficientGas"],
  ["nothing to pay", ["0", "100", "200000", "0.02"], "unavailable"],
  ["a hexadecimal amount", ["0x10", "100", "200000", "0.02"], "unavailable"],
  ["an unknown balance", ["1", undefined, "200000", "0.02"], "unavailable"],
  ["an unknown fee", ["1", "100", "200000", undefined], "unavailable"],
] as const)(
  "paying an order in the payment token: %s",
  (_, [amount, spendable, kelv, fee], error) => {
    const token = { txMaxSpendable: spendable as never };
    expect(getToviBalanceError(amount, token, kelv, fee)).toBe(error);
  },
);

test("a fee paid in the token is added to the amount", () => {
  expect(getToviNvtGasBalanceError("90", "100", "10")).toBeUndefined();
  expect(getToviNvtGasBalanceError("91", "100", "10")).toBe("insufficient");
  expect(getToviNvtGasBalanceError("91", "100", "-1")).toBe("unavailable");
});

test("the payment token and the fee come from the remote configuration, if it has valid ones", () => {
  const DOLV_IDENTIFIER_MAINNET = "AB".repeat(32);
  const config = { DOLV_IDENTIFIER_MAINNET, DOLV_IDENTIFIER_TESTNET2: "ab" };
  expect(getToviPaymentIdentifier("MAIN_NET", config)).toBe(DOLV_IDENTIFIER_MAINNET);
  expect(getToviPaymentIdentifier("TEST_NET_2", config)).toBe("");
  expect(getToviPaymentIdentifier("Lab", config)).toBe("");
  expect(getToviGasFee({ defaultGasFee: 0.02 })).toBe("0.02");
  for (const defaultGasFee of [0, "0.00000001", undefined]) {
    expect(getToviGasFee({ defaultGasFee })).toBeUndefined();
  }
});
