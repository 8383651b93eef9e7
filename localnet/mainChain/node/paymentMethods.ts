import { z } from "zod";
import { method } from "../../jsonRpc";
import { coinsNamed, consolidationPlan } from "../balances";
import { utxoPolicy } from "../coinChoice";
import { draftPayment } from "../drafts";
import { amountForm, keyForm, ownerAt, paidAmount } from "../forms";
import { detectorRootKeyOf } from "../keys";
import type { Ledger } from "../ledger";
import { Refusal } from "../refusal";
import { KELV } from "../tokens";
import { readDraft, sign, txidOf, unpack } from "../transaction";
import {
  account,
  companionsOf,
  draftJson,
  requireAccount,
  payerOf,
  privacyLevel,
  ref,
  makeParams,
} from "./account";

export const recipientsForm = z
  .array(z.object({ amount: paidAmount, recipient: z.string() }))
  .min(1);

/** Which outputs a payment spends: exactly the named ones, else what the policy chooses. */
export const spending = {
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
  utxoPolicy: utxoPolicy.default({ mode: "auto" }),
};

export const paymentMethods = (ledger: Ledger) => ({
  kelvsnp_txMake: method(
    makeParams.extend({
      makeUnsigned: z.literal(true),
      fee: amountForm,
      recipients: recipientsForm,
      ...spending,
    }),
    (params) => {
      const owner = payerOf(ledger, params);
      const { fee, memo, utxos, utxoPolicy: policy } = params;
      const draft = draftPayment(ledger, owner, {
        recipients: params.recipients.map(({ amount, recipient }) => ({
          to: ownerAt(ledger, recipient),
          amount,
        })),
        named: utxos && coinsNamed(ledger, owner, KELV, utxos),
        fee,
        memo,
        policy,
      });
      return draftJson(draft, params);
    },
  ),

  /** Also signs what the token methods made. */
  kelvsnp_txSign: method(
    account.extend({
      spendKeyRootSeed: keyForm,
      unsignedTransactionData: z.string(),
      unsignedTransactionNvtWitnessData: z.string().optional(),
      sponsorBinding: z.string().optional(),
      inputPrivacyLevel: z.array(privacyLevel),
      unsignedTransactionDataFormat: ref,
      signedTransactionDataFormat: ref,
    }),
    (params) => {
      const { detectorRootKey, spendKeyRootSeed, sponsorBinding } = params;
      const text = unpack(params.unsignedTransactionData);
      const isOwn =
        detectorRootKeyOf(spendKeyRootSeed) === detectorRootKey &&
        readDraft(text).from === requireAccount(ledger, params);
      if (!isOwn) {
        throw new Refusal("final", "The spend key does not belong to the sending account.");
      }
      const expected = companionsOf(text, params);
      if (params.inputPrivacyLevel.length !== expected.inputPrivacyLevel.length) {
        throw new Refusal("invalid", "inputPrivacyLevel has another number of inputs.");
      }
      for (const name of ["unsignedTransactionNvtWitnessData", "sponsorBinding"] as const) {
        if (params[name] !== expected[name]) {
          throw new Refusal("invalid", `${name} is not this transaction's.`);
        }
      }
      return {
        signedTransactionData: sign(text, detectorRootKey, spendKeyRootSeed, sponsorBinding),
        txid: txidOf(text),
      };
    },
  ),

  kelvsnp_txSend: method(
    account.extend({
      txid: z.string(),
      signedTransactionData: z.string(),
      signedTransactionDataFormat: ref,
    }),
    (params) => {
      requireAccount(ledger, params);
      const { txid, timestamp } = ledger.send(params.signedTransactionData, params.txid);
      return { txid, timestamp };
    },
  ),

  kelvsnp_consolidationPlan: method(
    account.extend({
      accountType: privacyLevel,
      minUTXOKept: z.int().positive(),
      confirmationThreshold: z.int().nonnegative(),
      dustThreshold: amountForm,
    }),
    (params) => {
      const limits = { kept: params.minUTXOKept, dust: params.dustThreshold };
      return consolidationPlan(ledger, requireAccount(ledger, params), limits);
    },
  ),
});
