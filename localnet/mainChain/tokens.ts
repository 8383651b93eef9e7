import { DOLV_IDENTIFIERS } from "../../src/base/config/dolvIdentifiers";
import type { NetworkName } from "./networks";

export const KELV = "KELV";

/** Who holds this one may mint the token. It is an output like any other: spent by a mint and given back. */
export const rootOf = (identifier: string) => `${identifier}:root`;

export type Token = {
  identifier: string;
  name: string;
  symbol: string;
  baseUnitName: string;
  subUnitName: string;
  /** Sub-units in one unit. */
  unitScale: number;
  privacyType: "hidden" | "public" | "unlimited";
  plannedTotalSupply: number;
};

/** The dollar token, whose transfers a sponsor pays for. Shops and cards know it by its symbol TOVI. */
const DOLV = {
  name: "Tovi",
  symbol: "TOVI",
  baseUnitName: "Tovi",
  subUnitName: "cent",
  unitScale: 100,
  privacyType: "unlimited",
  plannedTotalSupply: Number.MAX_SAFE_INTEGER,
} satisfies Omit<Token, "identifier">;

/** What the sponsor takes for a transfer, in the token's sub-units. */
export const SPONSOR_FEE = 10;

/** Networks that were added by hand share the test net's identifier. */
export const dolvOf = (network: NetworkName): Token => ({
  identifier: DOLV_IDENTIFIERS[network === "main" ? "main" : "test"],
  ...DOLV,
});
