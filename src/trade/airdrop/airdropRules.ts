// Which swaps earn a reward.
import { BigNumber } from "bignumber.js";
import { bn } from "@/base/amounts/decimal";
import type { AirdropConfig, AirdropRule } from "./airdropClient";

/**
 * Exists only for a rule that passed all of the checks in `resolveAirdropRule`, so the limit and
 * the threshold are above zero.
 */
export type AirdropRuleMatch = {
  rule: AirdropRule;
  maxClaims: number;
  /** The smallest swap that earns the reward, in the token's base units. */
  thresholdRaw: bigint;
  symbol: string;
  decimals: number;
};

const isPositive = (amount: string | undefined) => bn(amount).isFinite() && bn(amount).gt(0);

/** `chain`: the stablecoin's chain. It only matters for sells. */
export function resolveAirdropRule(
  config: AirdropConfig | undefined,
  identifier: string,
  isBuy: boolean,
  chain: string | undefined,
): AirdropRuleMatch | undefined {
  const { enabled, tovi, buy, sell } = config ?? {};
  // A sell without a chain has no rule, just like a sell on a chain that isn't listed.
  const rule = isBuy ? buy : chain ? sell?.chains?.[chain] : undefined;
  if (!enabled || !tovi || tovi.identifier !== identifier || !rule) return undefined;
  const { max_claims: maxClaims = 0, reward_amount: reward, threshold_tovi_raw: threshold } = rule;
  // The pattern has to come before `BigInt`, which throws on text such as "1.5". It lets "0"
  // through, so zero is ruled out after the conversion.
  if (maxClaims <= 0 || !isPositive(reward) || !/^\d+$/.test(threshold ?? "")) return undefined;
  const thresholdRaw = BigInt(threshold!);
  const { symbol = "", decimals = 0 } = tovi;
  return thresholdRaw > 0n ? { rule, maxClaims, thresholdRaw, symbol, decimals } : undefined;
}

/** In base units. Undefined if the amount isn't valid. */
export function airdropAmountRaw(amount: string | undefined, decimals: number): bigint | undefined {
  const raw = bn(amount || NaN).shiftedBy(decimals);
  // `toFixed` writes large numbers without an exponent, which `BigInt` couldn't parse.
  return raw.isFinite() && raw.gte(0)
    ? BigInt(raw.integerValue(BigNumber.ROUND_DOWN).toFixed())
    : undefined;
}

export type AirdropProgress = { met: boolean; progressPct: number };

export function airdropProgress(amount: bigint | undefined, threshold: bigint): AirdropProgress {
  if (!amount || amount <= 0n) return { met: false, progressPct: 0 };
  if (amount >= threshold) return { met: true, progressPct: 100 };
  // Multiplying first keeps the precision, since bigint division drops the fraction: 2 of 3 gives
  // 200 / 3 = 66. The amount is below the threshold here, so the result is at most 99.
  return { met: false, progressPct: Number((amount * 100n) / threshold) };
}
