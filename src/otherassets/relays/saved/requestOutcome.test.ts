import { readOutcomeOnChain } from "./requestOutcome";

test.each([
  [1000, "unknown"],
  [1012, "unknown"],
  [1040, "unpaid"],
])("if a nonce is unused at time %p, a request with deadline 1000 is %p", async (time, state) => {
  // Until 1030, the node that reports the nonce may still be missing the latest blocks.
  const reads = { chainTime: async () => time, isNonceUsed: async () => false };
  expect(await readOutcomeOnChain({ ...reads, deadline: 1000, isNonceShared: false })).toEqual({
    state,
  });
});
