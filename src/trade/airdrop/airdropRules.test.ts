/*
 * Checks how a configuration and a trade lead to a rule, and how an amount is measured against its
 * threshold. The cases start from one valid configuration and replace a single part of it, so that
 * a missing rule can only come from that part.
 */
import { airdropAmountRaw, airdropProgress, resolveAirdropRule } from "./airdropRules";

/**
 * Both thresholds describe the same amount: 100 tokens with 6 decimals are 100000000 base units.
 */
const rule = {
  max_claims: 3,
  reward_amount: "0.1",
  reward_asset: "KELV",
  threshold_tovi: "100",
  threshold_tovi_raw: "100000000",
};
const config = {
  enabled: true,
  tovi: { identifier: "ab", symbol: "TOVI", decimals: 6 },
  buy: rule,
  sell: { chains: { tron: rule } },
};
/**
 * The change replaces whole top-level fields, so a case that alters a nested value has to spread
 * the rest itself.
 */
const ruleOf = (change: object, isBuy = true, chain?: string) =>
  resolveAirdropRule({ ...config, ...change }, "ab", isBuy, chain);

test("buys earn a reward, but sells only do on chains that have a rule", () => {
  expect(ruleOf({})).toMatchObject({ maxClaims: 3, thresholdRaw: 100_000_000n, symbol: "TOVI" });
  expect(ruleOf({}, false, "tron")).toBeDefined();
  expect([ruleOf({}, false, "bsc"), ruleOf({}, false)]).toEqual([undefined, undefined]);
});

test.each([
  { enabled: false },
  { tovi: { ...config.tovi, identifier: "cd" } },
  { buy: { ...rule, max_claims: 0 } },
  { buy: { ...rule, reward_amount: "0" } },
  { buy: { ...rule, threshold_tovi_raw: "1.5" } },
  { buy: { ...rule, threshold_tovi_raw: "0" } },
])("there's no reward if the configuration has %j", (change) => {
  expect(ruleOf(change)).toBeUndefined();
});

test("progress toward the threshold is rounded down, and invalid amounts don't count", () => {
  // Shifted by 6 decimals, this is 33333333.9, and the fraction is dropped.
  expect(airdropAmountRaw("33.3333339", 6)).toBe(33_333_333n);
  expect(["", "-1", "much"].map((text) => airdropAmountRaw(text, 6))).toEqual(
    Array(3).fill(undefined),
  );
  expect([undefined, 0n, 1n, 2n, 3n].map((amount) => airdropProgress(amount, 3n))).toEqual([
    { met: false, progressPct: 0 },
    { met: false, progressPct: 0 },
    { met: false, progressPct: 33 },
    { met: false, progressPct: 66 },
    { met: true, progressPct: 100 },
  ]);
});
