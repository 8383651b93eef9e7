/*
 * Checks the order, the filters and the separate dollar token of `listedTokens`, with one table
 * row per rule.
 */
import type { SubUnits } from "@/base/amounts/kelv";
import { ENV_CONFIG } from "@/base/config/env";
import { listedTokens } from "./listedTokens";

const DOLV = ENV_CONFIG.DOLV_IDENTIFIER_MAINNET;
/**
 * With a scale of 100, a total of 100 is exactly one token and 99 is just below.
 */
const held = (identifier: string, total: string) => ({
  identifier,
  unitScale: "100",
  totalBalance: total as SubUnits,
});
/**
 * "d" is announced as invisible, so it must not appear in any result.
 */
const announced = (identifier: string, isVisible = true) => ({ identifier, isVisible });

const config = {
  nvtConfig: [announced("b"), announced("c"), announced("d", false), announced(DOLV)],
};

test.each([
  ["held tokens come first, then announced ones", ["a", "b"], true, false, ["a", "b", "c"], DOLV],
  ["small balances are left out, except the dollar token", ["a", "b"], true, true, ["a"], DOLV],
  ["announced tokens are left out if tokens are turned off", [], false, false, [], undefined],
])("%s", (_, ids, isEnabled, hideSmall, others, dolv) => {
  // "a" sits on the limit and stays; "b", at 0.99, goes when small balances are hidden.
  const tokens = ids.map((id) => held(id, id === "a" ? "100" : "99"));
  const listed = listedTokens({ held: tokens, config, isEnabled, hideSmall });
  expect(listed.others.map(({ identifier }) => identifier)).toEqual(others);
  expect(listed.dolv?.identifier).toBe(dolv);
});
