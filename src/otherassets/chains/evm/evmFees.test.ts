import { bufferEvmGas, expectedEvmFeeWei, quoteEvmFees, reservedEvmFeeWei } from "./evmFees";

const GWEI = 10n ** 9n;

test.each([
  ["the node's suggestion", 2n * GWEI, [GWEI, GWEI], 2n * GWEI],
  [
    "the median of recent tips, ignoring empty blocks",
    0n,
    [0n, 3n * GWEI, 0n, GWEI, 2n * GWEI],
    2n * GWEI,
  ],
  ["the minimum if the node reports no tips", 0n, [], GWEI / 100n],
])("the tip is %s", (_, suggestedPriorityFee, recentPriorityFees, tip) => {
  const baseFeePerGas = 10n * GWEI;
  expect(
    quoteEvmFees({ baseFeePerGas, suggestedPriorityFee, recentPriorityFees }, GWEI / 100n),
  ).toEqual({
    maxFeePerGas: 20n * GWEI + tip,
    maxPriorityFeePerGas: tip,
    expectedFeePerGas: 10n * GWEI + tip,
  });
});

test("a form reserves the highest possible fee, and shows the expected one on Ethereum", () => {
  const quote = { maxFeePerGas: 20n, maxPriorityFeePerGas: 1n, expectedFeePerGas: 11n };
  expect([21_000n, 80_000n, 1n].map(bufferEvmGas)).toEqual([25_200n, 96_000n, 1n]);
  expect(reservedEvmFeeWei(quote, 21_000n)).toBe(504_000n);
  expect(expectedEvmFeeWei("ethereum", quote, 21_000n)).toBe(231_000n);
  expect(expectedEvmFeeWei("bnb-smart-chain", quote, 21_000n)).toBe(504_000n);
});
