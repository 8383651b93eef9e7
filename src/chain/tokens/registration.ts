// The rules for registering a token.
import { bn, type Decimal } from "@/base/amounts/decimal";
import type { TextKey } from "@/i18n/keys";

/** In sub-units. */
const MIN_SUPPLY = 1;
/**
 * Below `Number.MAX_SAFE_INTEGER`, so whole sub-units up to this limit stay exact as a plain
 * number.
 */
const MAX_SUPPLY = 2 ** 51 - 1;

/**
 * Needs a digit before the point: "5." and "2.1e7" match, ".5" and "+5" don't. A minus sign
 * matches here but is turned away by the check for values above 0.
 */
const NUMBER = /^-?\d+\.?\d*(e[+-]?\d+)?$/i;

/** Parses "21000000" or "2.1e7". Undefined if it isn't a number above 0. */
export function parseScientificNotation(text: string): Decimal | undefined {
  const value = bn(NUMBER.test(text) ? text : NaN);
  return value.isFinite() && value.gt(0) ? value : undefined;
}

/**
 * The form's fields as typed.
 */
export type Registration = {
  name: string;
  symbol: string;
  baseUnitName: string;
  subUnitName: string;
  unitScale: string;
  plannedTotalSupply: string;
};

type Problems = Partial<Record<keyof Registration, TextKey>>;

/** The numbers to send once the form is complete, or what's wrong with them. Empty fields aren't reported. */
export function validateRegistration(typed: Registration): {
  terms?: { unitScale: number; plannedTotalSupply: number };
  problems?: Problems;
} {
  const scale = parseScientificNotation(typed.unitScale);
  const supply = parseScientificNotation(typed.plannedTotalSupply);
  if (!scale || !supply) {
    // Stays empty if the missing numbers simply haven't been typed yet.
    const problems: Problems = {};
    if (!scale && typed.unitScale) problems.unitScale = "wallet:nvt.unitScaleRequired";
    if (!supply && typed.plannedTotalSupply) {
      problems.plannedTotalSupply = "wallet:nvt.plannedTotalSupplyRequired";
    }
    return { problems };
  }
  // The supply is typed in whole units but limited and sent in sub-units: a scale of 1000 and a
  // supply of "2.1e7" give 21,000,000,000.
  const subUnits = scale.times(supply);
  if (subUnits.lt(MIN_SUPPLY)) {
    return { problems: { plannedTotalSupply: "wallet:nvt.plannedTotalSupplyTooSmall" } };
  }
  if (subUnits.gt(MAX_SUPPLY)) {
    return { problems: { plannedTotalSupply: "wallet:nvt.plannedTotalSupplyTooLarge" } };
  }
  const isNamed = [typed.name, typed.symbol, typed.baseUnitName, typed.subUnitName].every(
    (text) => text.trim() !== "",
  );
  // If a name is still blank, the result has neither terms nor problems, so callers need to check
  // for `terms` before sending.
  return isNamed
    ? { terms: { unitScale: scale.toNumber(), plannedTotalSupply: subUnits.toNumber() } }
    : {};
}
