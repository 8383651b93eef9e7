/*
 * Makes and restores account keys, registers accounts with the ledger, and answers a wallet's
 * calls for status, history and signed messages. The generating methods only derive keys and
 * addresses; onboarding is what registers the owner. The methods after it find the owner with
 * requireAccount. Seeds and spend keys that a wallet sends are checked by derivation against
 * detectorRootKey.
 */
import { generateMnemonic, validateMnemonic } from "@scure/bip39";
import { wordlist } from "@scure/bip39/wordlists/english.js";
import { z } from "zod";
import { method } from "../../jsonRpc";
import { addressFor, longAddress, shortAddress } from "../addresses";
import { accountStatus } from "../balances";
import { keySchema, ownerAt, phraseSchema } from "../schemas";
import { historyPage, historyRow } from "../history";
import { detectorRootKeyOf, keysOfPhrase, signWith, viewSeeds } from "../keys";
import type { Ledger } from "../ledger";
import { ChainError } from "../chainError";
import { accountSchema, requireAccount, ownerOfAccount, privacyLevelSchema } from "./account";

const generationSchema = z.object({
  includeFullPrivacyAddress: z.boolean(),
  privacyLevel: privacyLevelSchema,
});

function accountJson(ledger: Ledger, words: string[], withFullPrivacy: boolean) {
  const keys = keysOfPhrase(words);
  // Gives a long and a short form per kind, from the same detectorRootKey. Without withFullPrivacy
  // there are four entries: pseudonym, pseudonymShort, pseudonymCT and pseudonymCTShort. With it,
  // fullPrivacy and fullPrivacyShort come first.
  const addresses = (["fullPrivacy", "pseudonym", "pseudonymCT"] as const)
    .filter((kind) => withFullPrivacy || kind !== "fullPrivacy")
    .flatMap((kind) => {
      const address = addressFor(kind, keys.detectorRootKey);
      return [
        [kind, longAddress(address)],
        [`${kind}Short`, shortAddress(ledger.network, address)],
      ];
    });
  return { mnemonic: words, address: Object.fromEntries(addresses), ...keys };
}

export const accountMethods = (ledger: Ledger) => ({
  kelvsnp_generate: method(generationSchema, ({ includeFullPrivacyAddress }) =>
    accountJson(ledger, generateMnemonic(wordlist, 256).split(" "), includeFullPrivacyAddress),
  ),

  kelvsnp_generateFromMnemonic: method(
    generationSchema.extend({ mnemonic: phraseSchema }),
    ({ mnemonic, includeFullPrivacyAddress }) => {
      // phraseSchema only splits and lowercases, so unknown words or a wrong checksum get this
      // far. They must be refused before keys are derived.
      if (!validateMnemonic(mnemonic.join(" "), wordlist)) {
        throw new ChainError("invalid", "This is no recovery phrase.");
      }
      return accountJson(ledger, mnemonic, includeFullPrivacyAddress);
    },
  ),

  kelvsnp_onBoarding: method(
    accountSchema.extend({
      serialNumberRootSeed: keySchema,
      valueRootSeed: keySchema,
      valueRootSeedNvt: keySchema,
      isBrandNewAccount: z.boolean(),
    }),
    (params) => {
      const seeds = viewSeeds(params.detectorRootKey);
      // The seeds follow from detectorRootKey alone, so they can be derived again and compared.
      // This comes before register, so one wrong seed leaves the account unregistered.
      for (const name of ["serialNumberRootSeed", "valueRootSeed", "valueRootSeedNvt"] as const) {
        if (params[name] !== seeds[name]) {
          throw new ChainError("invalid", `${name} is not this account's.`);
        }
      }
      ledger.register(ownerOfAccount(ledger, params));
      return {};
    },
  ),

  kelvsnp_status: method(accountSchema, (params) =>
    accountStatus(ledger, requireAccount(ledger, params)),
  ),

  kelvsnp_transactionHistory: method(
    accountSchema.extend({
      pivotBlockHeight: z.int(),
      countThreshold: z.int().positive().optional(),
      limit: z.int().positive().optional(),
      direction: z.literal("backward").optional(),
      transactionType: z.literal("any").optional(),
      nvtIdentifier: z.string().optional(),
    }),
    ({ pivotBlockHeight, countThreshold, limit, nvtIdentifier, ...params }) => {
      const owner = requireAccount(ledger, params);
      const rows = ledger
        .historyOf(owner)
        .filter(({ token }) => nvtIdentifier === undefined || token === nvtIdentifier);
      // The token filter has already run, so the page size counts matching rows only. With limit
      // 20 and countThreshold 50 it is 20, with countThreshold alone 50, with neither 100.
      const page = historyPage(ledger, rows, pivotBlockHeight, limit ?? countThreshold ?? 100);
      return {
        ...page,
        transactions: page.transactions.map((tx) => historyRow(ledger, owner, tx)),
      };
    },
  ),

  kelvsnp_transactionView: method(accountSchema.extend({ txid: z.string() }), (params) => {
    const owner = requireAccount(ledger, params);
    const tx = ledger.read().transactions.get(params.txid);
    // Compares object identity, so historyOf must give the very objects that the transactions map
    // holds. Another account's transaction gets the same error as an unknown one.
    if (!tx || !ledger.historyOf(owner).includes(tx)) {
      throw new ChainError("unknownTransaction", "The account has no such transaction.");
    }
    return { tx: historyRow(ledger, owner, tx) };
  }),

  kelvsnp_messageSign: method(
    accountSchema.extend({
      spendKeyRootSeed: keySchema,
      address: z.string(),
      message: z.string().regex(/^([0-9a-f]{2})+$/),
    }),
    (params) => {
      const { spendKeyRootSeed, detectorRootKey, address, message } = params;
      // The spend key must lead to the given detectorRootKey, and the address must have the
      // account's owner. A wrong key ends the check before the address is parsed.
      const isOwn =
        detectorRootKeyOf(spendKeyRootSeed) === detectorRootKey &&
        ownerAt(ledger, address) === requireAccount(ledger, params);
      if (!isOwn) throw new ChainError("final", "Key and address are not one account's.");
      // The schema admits whole bytes only, since Buffer.from would drop a hex digit without a
      // partner. "0aff" is signed as two bytes.
      return { signature: signWith(spendKeyRootSeed, Buffer.from(message, "hex")) };
    },
  ),
});
