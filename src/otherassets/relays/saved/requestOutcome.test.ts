import { readOutcomeOnChain } from "./requestOutcome";

test.each([
  [1000, "open"],
  [1012, "open"],
  [1040, "unpaid"],
])("an unused nonce at %p, for a request until 1000, means %p", async (time, state) => {
  // The node that tells the nonce may not have the last blocks yet.
  const reads = { chainTime: async () => time, isNonceUsed: async () => false };
  expect(await readOutcomeOnChain({ ...reads, deadline: 1000, isNonceShared: false })).toEqual({
    state,
  });
});
