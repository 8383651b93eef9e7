/*
 * Checks the planning arithmetic without a network or stores: how rounds are grouped into stages,
 * how typed input becomes an order or an error, and how progress is computed. The expected figures
 * are written out, so a change to a limit or a rounding rule shows up here.
 */
import { estimateUtxoSplit, planUtxoSplit, utxoSplitPercent, validateUtxoSplit } from "./splitPlan";

// In the fourth row, 2 outputs allow two rounds of 3, giving 8. Eight rounds then give 32, and six
// more reach 50. In the third row, 16 outputs would allow 16 rounds, but a stage stops at 10.
test.each([
  [1, 50, 49, [[49]], 11],
  [5, 50, 49, [[45]], 11],
  [1, 50, 3, [[3], [3, 3, 3, 3], Array(10).fill(3), [3, 1]], 44],
  [2, 50, 3, [[3, 3], Array(8).fill(3), Array(6).fill(3)], 34],
  [1, 50, 4, [[4], [4, 4, 4, 4, 4], [4, 4, 4, 4, 4, 4, 1]], 33],
  [
    3,
    20,
    4,
    [
      [4, 4, 4],
      [4, 1],
    ],
    22,
  ],
  [1, 2, 4, [[1]], 11],
  [0, 9, 4, [], 0],
  [9, 9, 4, [], 0],
])(
  "a split from %i to %i outputs is planned in steps of %i at most",
  (start, target, pieces, stages, minutes) => {
    const plan = planUtxoSplit(start, target, pieces);
    expect(plan.map(({ roundPieces }) => roundPieces)).toEqual(stages);
    expect(estimateUtxoSplit(start, target, undefined, pieces).minutes).toBe(minutes);
  },
);

/**
 * One round is planned, so 99800000 sub-units remain after the fee, and a fiftieth of that is the
 * suggested 1996000. The value 0.1 is 1000000 sub-units, exactly the minimum.
 */
const kelv = {
  targetCount: "50",
  unitValue: "0.1",
  unitScale: 10_000_000,
  spendableSubUnit: "100000000",
  currentUtxoCount: 1,
  minValueSubUnit: "1000000",
  piecesPerRound: 49,
  feePerRoundSubUnit: "200000",
};
const suggested = { suggestedValueSubUnit: "1996000" };

test.each([
  [
    {},
    {
      ...suggested,
      order: { splitTargetCount: 50, minChangeValueSubUnit: "1000000", totalSubUnit: "50000000" },
    },
  ],
  [{ unitValue: "2" }, { error: "exceedsBalance", ...suggested }],
  [{ unitValue: "0.09" }, { error: "valueBelowMin", ...suggested }],
  [{ unitValue: "" }, { error: "valueInvalid", ...suggested }],
  [{ unitValue: "." }, { error: "valueInvalid", ...suggested }],
  [{ spendableSubUnit: "200000" }, { error: "exceedsBalance" }],
  [{ targetCount: " " }, { error: "targetInvalid" }],
  [{ targetCount: "1" }, { error: "targetBelowMin" }],
  [{ targetCount: "51" }, { error: "targetAboveMax" }],
  [{ targetCount: "8", currentUtxoCount: 8 }, { error: "targetNotAboveCurrent" }],
])("a split with %j results in %j", (change, expected) => {
  // `toEqual` ignores undefined properties, so the rows without a suggestion also cover a result
  // that has the key set to undefined.
  expect(validateUtxoSplit({ ...kelv, ...change })).toEqual(expected);
});

test("an output can't be worth half a sub-unit of a token", () => {
  // At scale 1, half a unit rounds down to 0, below the minimum of 1. At scale 2 it is exactly 1
  // sub-unit. The leading zeros in "007" are accepted.
  const token = { targetCount: "007", unitValue: "0.5", unitScale: 1, spendableSubUnit: "900" };
  expect(validateUtxoSplit(token)).toMatchObject({ error: "valueBelowMin" });
  expect(validateUtxoSplit({ ...token, unitScale: 2 }).order?.splitTargetCount).toBe(7);
});

// From 1 to 50, reaching 25 is 24 of 49 steps, or 49%. Counts outside the range are clamped, and a
// split with nothing to add counts as done.
test.each([
  [1, 50, 1, 0],
  [1, 50, 25, 49],
  [1, 50, 60, 100],
  [9, 50, 5, 0],
  [10, 10, 3, 100],
])(
  "a split from %i to %i outputs that has reached %i is %i%% done",
  (start, target, current, percent) => {
    expect(utxoSplitPercent(start, target, current)).toBe(percent);
  },
);
