import { selectBitcoinCoins, computeBitcoinMax } from "./bitcoin/bitcoinCoins";
import {
  bitcoinFeeFor,
  bitcoinOpReturnOutputVb,
  estimateBitcoinVsize,
  hasBitcoinFeeRisen,
  isBitcoinFeeHigh,
  isValidBitcoinFeeRate,
  pickBitcoinFeeRate,
} from "./bitcoin/bitcoinFees";
import type { CoinSelectionResult } from "./coinSelection";
import type { OtherAssetsUtxo } from "./unspentOutputs";
import { computeZcashMax, selectZcashCoins } from "./zcash/zcashCoins";

const coin = (value: number, index = 0, confirmed = true): OtherAssetsUtxo => ({
  txid: index.toString(16).padStart(64, "0"),
  vout: 0,
  value: BigInt(value),
  confirmed,
});
const coins = (count: number, value: number) =>
  Array.from({ length: count }, (_, index) => coin(value, index));
const pending = (value: number) => coin(value, 9, false);

/** The number of inputs, amount, change, and fee, or why the selection failed. */
const inShort = (result: CoinSelectionResult) =>
  result.ok
    ? [result.inputs.length, ...[result.amount, result.change, result.fee].map(Number)]
    : result.reason;

test.each([
  ["adds a change output", [coin(100_000)], 50_000, 2, [1, 50_000, 49_718, 282]],
  [
    "spends the largest output first",
    [coin(900, 1), coin(60_000, 2)],
    50_000,
    1,
    [1, 50_000, 9859, 141],
  ],
  ["adds small change to the fee", [coin(50_350)], 50_000, 1, [1, 50_000, 0, 350]],
  // At 20 satoshis per byte, spending the change of 800 later would cost 1360.
  [
    "adds no change output that isn't worth the cost of spending it",
    [coin(53_620)],
    50_000,
    20,
    [1, 50_000, 0, 3620],
  ],
  ["rejects an amount below the dust limit", [coin(100_000)], 293, 1, "amountBelowDust"],
  ["never spends unconfirmed outputs", [pending(100_000)], 50_000, 1, "awaitingConfirmation"],
  ["reports insufficient funds", [coin(40_000), pending(5000)], 50_000, 1, "insufficientFunds"],
  [
    "ignores outputs that aren't worth the cost of spending them",
    coins(3, 68),
    294,
    1,
    "uneconomicalOnly",
  ],
  ["stops at 200 inputs", coins(250, 1000), 199_000, 1, "tooManyInputs"],
] as const)("Bitcoin: %s", (_, utxos, amount, feeRate, expected) => {
  const terms = { utxos: [...utxos], feeRate, recipientType: "p2wpkh" } as const;
  expect(inShort(selectBitcoinCoins({ ...terms, amount: BigInt(amount) }))).toEqual(expected);
});

test.each([
  ["adds a change output", [coin(100_000)], 50_000, 0, [1, 50_000, 40_000, 10_000]],
  ["adds small change to the fee", [coin(25_000)], 10_000, 0, [1, 10_000, 0, 15_000]],
  [
    "includes the size of a memo in the fee",
    [coin(100_000)],
    50_000,
    80,
    [1, 50_000, 25_000, 25_000],
  ],
  ["rejects an amount below the dust limit", [coin(100_000)], 9999, 0, "amountBelowDust"],
  ["never spends unconfirmed outputs", [pending(100_000)], 50_000, 0, "awaitingConfirmation"],
  [
    "ignores outputs that aren't worth the cost of spending them",
    coins(3, 5000),
    10_000,
    0,
    "uneconomicalOnly",
  ],
  ["stops at 50 inputs", coins(60, 10_000), 500_000, 0, "tooManyInputs"],
] as const)("Zcash: %s", (_, utxos, amount, memoBytes, expected) => {
  const terms = { utxos: [...utxos], amount: BigInt(amount), memoBytes };
  expect(inShort(selectZcashCoins(terms))).toEqual(expected);
});

test("the maximum spends as many outputs as fit in one transaction, and reports that there are more", () => {
  const bitcoin = computeBitcoinMax({
    utxos: coins(250, 1000),
    feeRate: 1,
    recipientType: "p2wsh",
  });
  const vsize = estimateBitcoinVsize(200, ["p2wsh"]);
  expect(bitcoin).toMatchObject({ cappedByMaxInputs: true, vsize });
  expect(inShort(bitcoin)).toEqual([200, 200_000 - vsize, 0, vsize]);
  const zcash = computeZcashMax({ utxos: coins(60, 10_000) });
  expect(zcash).toMatchObject({ cappedByMaxInputs: true });
  expect(inShort(zcash)).toEqual([50, 250_000, 0, 250_000]);
  expect(inShort(computeZcashMax({ utxos: [coin(10_000)] }))).toBe("insufficientFunds");
});

test("Bitcoin's transaction sizes, fee rates, and fee warnings", () => {
  const sizeOf = (inputs: number, ...outputs: ("p2wpkh" | "p2wsh")[]) =>
    estimateBitcoinVsize(inputs, outputs);
  expect([
    sizeOf(1, "p2wpkh", "p2wpkh"),
    sizeOf(1, "p2wpkh"),
    sizeOf(1, "p2wsh", "p2wpkh"),
    sizeOf(2, "p2wpkh", "p2wpkh"),
    bitcoinOpReturnOutputVb(80),
  ]).toEqual([141, 110, 153, 209, 92]);
  expect(bitcoinFeeFor(141, 2.35)).toBe(332n);
  const given = [1, 2.35, 500, 2.345, 0.99, 500.01, NaN];
  expect(given.filter(isValidBitcoinFeeRate)).toEqual([1, 2.35, 500]);
  const rates = [{ "3": 2.345 }, { "3": 0.5 }, { "3": -1, "6": 20 }, { "3": 500.004 }, "<html>"];
  expect(rates.map((answer) => pickBitcoinFeeRate(answer, "mainnet"))).toEqual([
    2.35, 1, 20, 500.01, 10,
  ]);
  expect([isBitcoinFeeHigh(500n, 1000n), isBitcoinFeeHigh(501n, 1000n)]).toEqual([false, true]);
  expect([hasBitcoinFeeRisen(100n, 120n), hasBitcoinFeeRisen(100n, 121n)]).toEqual([false, true]);
});
