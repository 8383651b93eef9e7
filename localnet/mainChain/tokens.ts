import { DOLV_IDENTIFIERS } from "../../src/base/config/dolvIdentifiers";
import type { NetworkName } from "./networks";

export const KELV = "KELV";

/**
 * Holding this asset allows minting the token. It's an output like any other: a mint spends it and returns it as
 * change.
 */
export const rootOf = (identifier: string) => `${identifier}:root`;

export type Token = {
  identifier: string;
  name: string;
  symbol: string;
  baseUnitName: string;
  subUnitName: string;
  /** Sub-units per unit. */
  unitScale: number;
  privacyType: "hidden" | "public" | "unlimited";
  plannedTotalSupply: number;
};

/** The dollar token, whose transfers a sponsor can pay for. Shops and cards know it by its symbol TOVI. */
const DOLV = {
  name: "Tovi",
  symbol: "TOVI",
  baseUnitName: "Tovi",
  subUnitName: "cent",
  unitScale: 100,
  privacyType: "unlimited",
  plannedTotalSupply: Number.MAX_SAFE_INTEGER,
} satisfies Omit<Token, "identifier">;

/** What the sponsor charges for a transfer, in the token's sub-units. */
export const SPONSOR_FEE = 10;

/** User-added networks share testnet's identifier. */
export const dolvOf = (network: NetworkName): Token => ({
  identifier: DOLV_IDENTIFIERS[network === "main" ? "main" : "test"],
  ...DOLV,
});
