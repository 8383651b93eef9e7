// What the node's methods share: finding the account, and returning a draft.
import { z } from "zod";
import { addressFor, ownerOf } from "../addresses";
import { keySchema, ownerAt } from "../schemas";
import type { Ledger } from "../ledger";
import { ChainError } from "../chainError";
import { bindingOf, type Draft, pack, parseDraft } from "../transaction";

export const privacyLevelSchema = z.enum(["fullprivacy", "pseudonym"]);
export const accountSchema = z.object({
  detectorRootKey: keySchema,
  privacyLevel: privacyLevelSchema,
});
/** The only format of transaction data that wallets use: an opaque string. */
export const refSchema = z.literal("ref");
export const makeParamsSchema = accountSchema.extend({
  changeAddress: z.string(),
  unsignedTransactionDataFormat: refSchema,
  memo: z.string().optional(),
});

type Account = z.output<typeof accountSchema>;

export function ownerOfAccount(ledger: Ledger, params: Account): string {
  const kind = params.privacyLevel === "pseudonym" ? "pseudonymCT" : "fullPrivacy";
  return ownerOf(ledger.network, addressFor(kind, params.detectorRootKey));
}

export function requireAccount(ledger: Ledger, params: Account): string {
  const owner = ownerOfAccount(ledger, params);
  if (ledger.read().holders.get(owner)?.registeredAt === undefined) {
    throw new ChainError("unknownAccount", "The node doesn't know this account.");
  }
  return owner;
}

/** Throws if the change would go to another account, since the payer would lose it. */
export function requirePayer(ledger: Ledger, params: z.output<typeof makeParamsSchema>): string {
  const owner = requireAccount(ledger, params);
  if (ownerAt(ledger, params.changeAddress) !== owner) {
    throw new ChainError("invalid", "The change address is not the account's own.");
  }
  return owner;
}

/** What signing needs besides the transaction itself. */
export function signingDataOf(text: string, params: Account) {
  const { inputs, token, terms, sponsoredUntil } = parseDraft(text);
  return {
    inputPrivacyLevel: inputs.map(() => params.privacyLevel),
    ...(token && !terms && { unsignedTransactionNvtWitnessData: bindingOf("witness", text) }),
    ...(sponsoredUntil !== undefined && { sponsorBinding: bindingOf("sponsor", text) }),
  };
}

export function draftJson(draft: Draft, params: Account) {
  const text = JSON.stringify(draft);
  return { unsignedTransactionData: pack(text), ...signingDataOf(text, params) };
}
