import { z } from "zod";
import { method } from "../../jsonRpc";
import { ownerOf } from "../addresses";
import { coinsNamed, listTokenUtxos, tokenItem, tokensOf } from "../balances";
import { draftBurn, draftMint, draftRegistration, draftTokenTransfer } from "../drafts";
import { addressOn, amountForm, ownerAt, paidAmount } from "../forms";
import type { Ledger } from "../ledger";
import { Refusal } from "../refusal";
import type { Token } from "../tokens";
import { account, draftJson, requireAccount, payerOf, makeParams } from "./account";
import { recipientsForm, spending } from "./paymentMethods";

const minConfirmations = z.int().nonnegative();
const toMakeOf = makeParams.extend({ minConfirmations, identifier: z.string() });

export function tokenMethods(ledger: Ledger) {
  const tokenNamed = (identifier: string): Token => {
    const token = ledger.read().tokens.get(identifier);
    if (!token) throw new Refusal("invalid", "There is no such token.");
    return token;
  };
  const recipientsOf = (recipients: z.output<typeof recipientsForm>) =>
    recipients.map(({ amount, recipient }) => {
      const address = addressOn(ledger, recipient);
      if (!address.kind.startsWith("pseudonym")) {
        throw new Refusal("invalid", "This address can't hold tokens.");
      }
      return { amount, to: ownerOf(ledger.network, address) };
    });

  return {
    kelvsnp_nvt: method(account.extend({ minConfirmations }), (params) => ({
      NVTs: tokensOf(ledger, requireAccount(ledger, params)),
    })),

    /** Empty for a token that the chain doesn't know. */
    kelvsnp_nvtView: method(
      account.extend({ minConfirmations, identifier: z.string() }),
      (params) => {
        const owner = requireAccount(ledger, params);
        const token = ledger.read().tokens.get(params.identifier);
        return token ? tokenItem(ledger, owner, token) : {};
      },
    ),

    kelvsnp_searchUTXOs: method(
      account.extend({
        offset: z.int().nonnegative(),
        limit: z.int().min(1).max(1000),
        orderBy: z.literal("amount"),
        reversed: z.boolean(),
        filter: z.object({ utxoType: z.literal("nvt"), nvtIdentifier: z.string() }),
      }),
      (params) => {
        const owner = requireAccount(ledger, params);
        return { utxos: listTokenUtxos(ledger, owner, params.filter.nvtIdentifier, params) };
      },
    ),

    kelvsnp_txMakeNVTTransfer: method(
      toMakeOf.extend({
        recipients: recipientsForm,
        fee: amountForm.optional(),
        gasless: z.boolean().optional(),
        ...spending,
      }),
      (params) => {
        const owner = payerOf(ledger, params);
        const token = tokenNamed(params.identifier);
        const { fee, gasless, memo, utxos, utxoPolicy: policy } = params;
        const draft = draftTokenTransfer(ledger, owner, token, {
          recipients: recipientsOf(params.recipients),
          named: utxos && coinsNamed(ledger, owner, token.identifier, utxos),
          fee,
          gasless,
          memo,
          policy,
        });
        return draftJson(draft, params);
      },
    ),

    kelvsnp_txMakeNVTMint: method(
      toMakeOf.extend({ recipients: recipientsForm, fee: amountForm }),
      (params) => {
        const order = { recipients: recipientsOf(params.recipients), fee: params.fee };
        const owner = payerOf(ledger, params);
        return draftJson(draftMint(ledger, owner, tokenNamed(params.identifier), order), params);
      },
    ),

    kelvsnp_txMakeNVTBurn: method(
      toMakeOf.extend({ amount: paidAmount, fee: amountForm }),
      (params) => {
        const owner = payerOf(ledger, params);
        return draftJson(draftBurn(ledger, owner, tokenNamed(params.identifier), params), params);
      },
    ),

    kelvsnp_txMakeNVTRegister: method(
      makeParams.extend({
        issuers: z.array(z.string()).min(1),
        name: z.string().min(1),
        symbol: z.string().min(1),
        baseUnitName: z.string().min(1),
        subUnitName: z.string().min(1),
        unitScale: z.number().positive(),
        /** In sub-units. */
        plannedTotalSupply: z
          .number()
          .min(1)
          .max(2 ** 51 - 1),
        privacyType: z.enum(["hidden", "public", "unlimited"]),
        expireBlockHeight: z.int(),
        fee: amountForm,
      }),
      (params) => {
        const { name, symbol, baseUnitName, subUnitName, unitScale, memo, fee } = params;
        const { plannedTotalSupply, privacyType } = params;
        const draft = draftRegistration(ledger, payerOf(ledger, params), {
          terms: {
            name,
            symbol,
            baseUnitName,
            subUnitName,
            unitScale,
            plannedTotalSupply,
            privacyType,
          },
          issuers: params.issuers.map((issuer) => ownerAt(ledger, issuer)),
          fee,
          memo,
        });
        return draftJson(draft, params);
      },
    ),
  };
}
