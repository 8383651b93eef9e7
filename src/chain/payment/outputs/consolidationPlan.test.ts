/*
 * Checks how a merge is split into stages; a row holds the count, then the inputs and remaining
 * outputs of each stage. From 26, six transactions would need 27 inputs, so five full ones leave 6
 * for a second stage.
 */
import { planToviConsolidation } from "./consolidationPlan";

test.each([
  [5, []],
  [6, [[[2], 5]]],
  [20, [[[5, 5, 5, 4], 5]]],
  [
    26,
    [
      [[5, 5, 5, 5, 5], 6],
      [[2], 5],
    ],
  ],
  [
    46,
    [
      [Array(9).fill(5), 10],
      [[5, 2], 5],
    ],
  ],
  [
    100,
    [
      [Array(10).fill(5), 60],
      [Array(10).fill(5), 20],
      [[5, 5, 5, 4], 5],
    ],
  ],
])("the planned stages merge %i outputs down to 5", (count, stages) => {
  expect(
    planToviConsolidation(count).map(({ roundInputs, utxosAfter }) => [roundInputs, utxosAfter]),
  ).toEqual(stages);
});
