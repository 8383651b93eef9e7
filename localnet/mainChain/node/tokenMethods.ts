/*
 * Serves the calls about tokens: it lists holdings and outputs, and makes drafts that transfer,
 * mint, burn or register a token. The drafting methods resolve addresses and identifiers to owners
 * and tokens, let the drafts module build the transaction, and return draftJson's answer. They
 * sign and send nothing; the wallet takes the draft to the payment methods for that. Two local
 * helpers turn unknown tokens and unsuitable recipients into a ChainError.
 */
import { z } from "zod";
import { method } from "../../jsonRpc";
import { ownerOf } from "../addresses";
import { findCoins, listTokenUtxos, tokenItem, tokensOf } from "../balances";
import { draftBurn, draftMint, draftRegistration, draftTokenTransfer } from "../drafts";
import { requireAddress, amountSchema, ownerAt, positiveAmountSchema } from "../schemas";
import type { Ledger } from "../ledger";
import { ChainError } from "../chainError";
import type { Token } from "../tokens";
import {
  accountSchema,
  draftJson,
  requireAccount,
  requirePayer,
  makeParamsSchema,
} from "./account";
import { recipientsSchema, spendingSchemas } from "./paymentMethods";

const confirmationsSchema = z.int().nonnegative();
/**
 * Registration builds on makeParamsSchema instead, since it has no existing token to identify.
 */
const makeTokenParamsSchema = makeParamsSchema.extend({
  minConfirmations: confirmationsSchema,
  identifier: z.string(),
});

export function tokenMethods(ledger: Ledger) {
  // For methods that can't go on without the token. kelvsnp_nvtView reads the map itself, as an
  // unknown token is an answer there and not an error.
  const findToken = (identifier: string): Token => {
    const token = ledger.read().tokens.get(identifier);
    if (!token) throw new ChainError("invalid", "There is no such token.");
    return token;
  };
  const recipientsOf = (recipients: z.output<typeof recipientsSchema>) =>
    recipients.map(({ amount, recipient }) => {
      // ownerAt would give the owner directly, but the address's kind is needed in between. The
      // kinds pseudonym and pseudonymCT pass the prefix test; fullPrivacy doesn't.
      const address = requireAddress(ledger, recipient);
      if (!address.kind.startsWith("pseudonym")) {
        throw new ChainError("invalid", "This address can't hold tokens.");
      }
      return { amount, to: ownerOf(ledger.network, address) };
    });

  return {
    kelvsnp_nvt: method(
      accountSchema.extend({ minConfirmations: confirmationsSchema }),
      (params) => ({
        NVTs: tokensOf(ledger, requireAccount(ledger, params)),
      }),
    ),

    /** Returns an empty object if the chain doesn't know the token. */
    kelvsnp_nvtView: method(
      accountSchema.extend({
        minConfirmations: confirmationsSchema,
        identifier: z.string(),
      }),
      (params) => {
        const owner = requireAccount(ledger, params);
        const token = ledger.read().tokens.get(params.identifier);
        return token ? tokenItem(ledger, owner, token) : {};
      },
    ),

    kelvsnp_searchUTXOs: method(
      accountSchema.extend({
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
      makeTokenParamsSchema.extend({
        recipients: recipientsSchema,
        fee: amountSchema.optional(),
        gasless: z.boolean().optional(),
        ...spendingSchemas,
      }),
      (params) => {
        const owner = requirePayer(ledger, params);
        const token = findToken(params.identifier);
        const { fee, gasless, memo, utxos, utxoPolicy: policy } = params;
        // Named outputs are looked up under the token's identifier, where kelvsnp_txMake uses
        // KELV. fee and gasless are optional and passed on as they came, so draftTokenTransfer has
        // to cope with either missing. If a draft has sponsoredUntil, checkDraft wants its KELV to
        // balance to zero.
        const draft = draftTokenTransfer(ledger, owner, token, {
          recipients: recipientsOf(params.recipients),
          named: utxos && findCoins(ledger, owner, token.identifier, utxos),
          fee,
          gasless,
          memo,
          policy,
        });
        return draftJson(draft, params);
      },
    ),

    kelvsnp_txMakeNVTMint: method(
      makeTokenParamsSchema.extend({ recipients: recipientsSchema, fee: amountSchema }),
      (params) => {
        // Recipients are resolved before the payer, so a bad address is reported first. To pass
        // checkDraft, a mint must also spend the token's root asset and return it.
        const order = { recipients: recipientsOf(params.recipients), fee: params.fee };
        const owner = requirePayer(ledger, params);
        return draftJson(draftMint(ledger, owner, findToken(params.identifier), order), params);
      },
    ),

    kelvsnp_txMakeNVTBurn: method(
      makeTokenParamsSchema.extend({ amount: positiveAmountSchema, fee: amountSchema }),
      (params) => {
        const owner = requirePayer(ledger, params);
        // params doubles as the order, with amount and fee already converted to bigint. checkDraft
        // demands that a burn takes in more of the token than it puts out, which fits an amount
        // above zero.
        return draftJson(draftBurn(ledger, owner, findToken(params.identifier), params), params);
      },
    ),

    kelvsnp_txMakeNVTRegister: method(
      makeParamsSchema.extend({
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
        fee: amountSchema,
      }),
      (params) => {
        const { name, symbol, baseUnitName, subUnitName, unitScale, memo, fee } = params;
        const { plannedTotalSupply, privacyType } = params;
        // The terms are picked by name: draftSchema's terms object is strict and refuses further
        // properties. Issuers become owners here, so a malformed address fails before the draft is
        // made.
        const draft = draftRegistration(ledger, requirePayer(ledger, params), {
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
