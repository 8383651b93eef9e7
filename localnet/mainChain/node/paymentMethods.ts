/*
 * Takes a KELV payment from draft to ledger, and plans consolidations. A payment passes through
 * three calls: txMake returns a draft, txSign checks that the key owns it and signs it, and txSend
 * hands the signed string to the ledger. Nothing is kept here between the calls; the wallet
 * carries the strings from one to the next. The draft's text must stay the same throughout, since
 * its hash is both the transaction ID and what gets signed.
 */
import { z } from "zod";
import { method } from "../../jsonRpc";
import { findCoins, consolidationPlan } from "../balances";
import { utxoPolicySchema } from "../coinChoice";
import { draftPayment } from "../drafts";
import { amountSchema, keySchema, ownerAt, positiveAmountSchema } from "../schemas";
import { detectorRootKeyOf } from "../keys";
import type { Ledger } from "../ledger";
import { ChainError } from "../chainError";
import { KELV } from "../tokens";
import { parseDraft, sign, txidOf, unpack } from "../transaction";
import {
  accountSchema,
  signingDataOf,
  draftJson,
  requireAccount,
  requirePayer,
  privacyLevelSchema,
  refSchema,
  makeParamsSchema,
} from "./account";

/**
 * A draft's output amounts can't start with a zero, so an amount of zero is refused here, before a
 * draft is made. The token methods use the same schema.
 */
export const recipientsSchema = z
  .array(z.object({ amount: positiveAmountSchema, recipient: z.string() }))
  .min(1);

/** Which outputs a payment spends: exactly those in `utxos`, or without it, what the policy chooses. */
export const spendingSchemas = {
  utxos: z
    .array(
      z.object({
        txid: z.string(),
        index: z.int().optional(),
        serialNumber: z.string().optional(),
      }),
    )
    .min(1)
    .optional(),
  utxoPolicy: utxoPolicySchema.default({ mode: "auto" }),
};

export const paymentMethods = (ledger: Ledger) => ({
  kelvsnp_txMake: method(
    makeParamsSchema.extend({
      makeUnsigned: z.literal(true),
      fee: amountSchema,
      recipients: recipientsSchema,
      ...spendingSchemas,
    }),
    (params) => {
      const owner = requirePayer(ledger, params);
      const { fee, memo, utxos, utxoPolicy: policy } = params;
      // ownerAt throws on an address that isn't of this network, so no draft is made for it.
      // Without utxos, named stays undefined and the choice is left to policy.
      const draft = draftPayment(ledger, owner, {
        recipients: params.recipients.map(({ amount, recipient }) => ({
          to: ownerAt(ledger, recipient),
          amount,
        })),
        named: utxos && findCoins(ledger, owner, KELV, utxos),
        fee,
        memo,
        policy,
      });
      return draftJson(draft, params);
    },
  ),

  /** Also signs the transactions that the token methods make. */
  kelvsnp_txSign: method(
    accountSchema.extend({
      spendKeyRootSeed: keySchema,
      unsignedTransactionData: z.string(),
      unsignedTransactionNvtWitnessData: z.string().optional(),
      sponsorBinding: z.string().optional(),
      inputPrivacyLevel: z.array(privacyLevelSchema),
      unsignedTransactionDataFormat: refSchema,
      signedTransactionDataFormat: refSchema,
    }),
    (params) => {
      const { detectorRootKey, spendKeyRootSeed, sponsorBinding } = params;
      const text = unpack(params.unsignedTransactionData);
      // The spend key must lead to the given detectorRootKey, and the draft must be from that
      // account. sign stores detectorRootKey as the key that verifySigned tests the signature
      // against, so a foreign spend key would only fail later.
      const isOwn =
        detectorRootKeyOf(spendKeyRootSeed) === detectorRootKey &&
        parseDraft(text).from === requireAccount(ledger, params);
      if (!isOwn) {
        throw new ChainError("final", "The spend key does not belong to the sending account.");
      }
      const expected = signingDataOf(text, params);
      if (params.inputPrivacyLevel.length !== expected.inputPrivacyLevel.length) {
        throw new ChainError("invalid", "inputPrivacyLevel has another number of inputs.");
      }
      // Absence counts too: a sponsorBinding for a draft that expects none is refused, and so is a
      // missing one that is expected. Undefined on both sides passes.
      for (const name of ["unsignedTransactionNvtWitnessData", "sponsorBinding"] as const) {
        if (params[name] !== expected[name]) {
          throw new ChainError("invalid", `${name} is not this transaction's.`);
        }
      }
      // txidOf hashes the unsigned text, so the ID is known before sending and signing doesn't
      // change it.
      return {
        signedTransactionData: sign(text, detectorRootKey, spendKeyRootSeed, sponsorBinding),
        txid: txidOf(text),
      };
    },
  ),

  kelvsnp_txSend: method(
    accountSchema.extend({
      txid: z.string(),
      signedTransactionData: z.string(),
      signedTransactionDataFormat: refSchema,
    }),
    (params) => {
      requireAccount(ledger, params);
      const { txid, timestamp } = ledger.send(params.signedTransactionData, params.txid);
      return { txid, timestamp };
    },
  ),

  kelvsnp_consolidationPlan: method(
    accountSchema.extend({
      accountType: privacyLevelSchema,
      minUTXOKept: z.int().positive(),
      confirmationThreshold: z.int().nonnegative(),
      dustThreshold: amountSchema,
    }),
    (params) => {
      const limits = { kept: params.minUTXOKept, dust: params.dustThreshold };
      return consolidationPlan(ledger, requireAccount(ledger, params), limits);
    },
  ),
});
