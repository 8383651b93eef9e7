// What every method of the node has in common: whose account it is about, and how a draft is handed out.
import { z } from "zod";
import { addressFor, ownerOf } from "../addresses";
import { keyForm, ownerAt } from "../forms";
import type { Ledger } from "../ledger";
import { Refusal } from "../refusal";
import { bindingOf, type Draft, pack, readDraft } from "../transaction";

export const privacyLevel = z.enum(["fullprivacy", "pseudonym"]);
export const account = z.object({ detectorRootKey: keyForm, privacyLevel });
/** Wallets know one form of transaction data, an opaque text. */
export const ref = z.literal("ref");
export const makeParams = account.extend({
  changeAddress: z.string(),
  unsignedTransactionDataFormat: ref,
  memo: z.string().optional(),
});

type Account = z.output<typeof account>;

export function ownerOfAccount(ledger: Ledger, params: Account): string {
  const kind = params.privacyLevel === "pseudonym" ? "pseudonymCT" : "fullPrivacy";
  return ownerOf(ledger.network, addressFor(kind, params.detectorRootKey));
}

export function requireAccount(ledger: Ledger, params: Account): string {
  const owner = ownerOfAccount(ledger, params);
  if (ledger.read().holders.get(owner)?.registeredAt === undefined) {
    throw new Refusal("unknownAccount", "The node doesn't know this account.");
  }
  return owner;
}

/** Whoever lets the change go elsewhere loses it. */
export function payerOf(ledger: Ledger, params: z.output<typeof makeParams>): string {
  const owner = requireAccount(ledger, params);
  if (ownerAt(ledger, params.changeAddress) !== owner) {
    throw new Refusal("invalid", "The change address is not the account's own.");
  }
  return owner;
}

/** What signing needs besides the transaction itself. */
export function companionsOf(text: string, params: Account) {
  const { inputs, token, terms, sponsoredUntil } = readDraft(text);
  return {
    inputPrivacyLevel: inputs.map(() => params.privacyLevel),
    ...(token && !terms && { unsignedTransactionNvtWitnessData: bindingOf("witness", text) }),
    ...(sponsoredUntil !== undefined && { sponsorBinding: bindingOf("sponsor", text) }),
  };
}

export function draftJson(draft: Draft, params: Account) {
  const text = JSON.stringify(draft);
  return { unsignedTransactionData: pack(text), ...companionsOf(text, params) };
}
