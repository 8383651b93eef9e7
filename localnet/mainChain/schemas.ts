// Schemas that several of the chain's services use.
import { z } from "zod";
import { type Address, ownerOf, parseAddress } from "./addresses";
import type { Ledger } from "./ledger";
import { ChainError } from "./chainError";

/** In sub-units. Wallets send strings, and for some fees and amounts whole numbers. */
export const amountSchema = z
  .union([z.string().regex(/^\d+$/), z.int().nonnegative()])
  .transform((amount) => BigInt(amount));

export const positiveAmountSchema = amountSchema.refine(
  (amount) => amount > 0n,
  "Nothing is to be paid.",
);

export const keySchema = z.string().regex(/^[0-9a-f]{128}$/, "A key has 128 hexadecimal digits.");

/** A list of words. Some callers send them as one string. */
export const phraseSchema = z
  .union([z.string().transform((text) => text.trim().split(/\s+/)), z.array(z.string())])
  .transform((words) => words.map((word) => word.toLowerCase()));

export function requireAddress(ledger: Ledger, text: string): Address {
  const address = parseAddress(ledger.network, text);
  if (!address) throw new ChainError("invalid", "This is no address of this network.");
  return address;
}

export const ownerAt = (ledger: Ledger, text: string): string =>
  ownerOf(ledger.network, requireAddress(ledger, text));
