// The stages of a transaction: the node writes a draft, the spend key signs it, the ledger accepts it. To wallets,
// drafts and signed transactions are opaque strings that contain everything, so a restart in between loses nothing.
import { createHash } from "node:crypto";
import { z } from "zod";
import { isSignedBy, signWith } from "./keys";
import { ChainError } from "./chainError";

const draftAmountSchema = z.string().regex(/^[1-9]\d*$/);

const draftSchema = z.strictObject({
  kind: z.enum(["transfer", "coinbase", "registration", "mint", "burn"]),
  /** Gives two equal payments different transaction IDs. */
  nonce: z.string(),
  from: z.string(),
  /** The outputs to spend, each as "<txid>:<index>". */
  inputs: z.array(z.string()),
  outputs: z.array(
    z.strictObject({
      to: z.string(),
      asset: z.string(),
      amount: draftAmountSchema,
      /** Change and the sponsor's fee don't count as sent. */
      role: z.enum(["change", "fee"]).optional(),
    }),
  ),
  /** In KELV sub-units. */
  fee: z.string().regex(/^\d+$/),
  memo: z.string().optional(),
  token: z.string().optional(),
  /** A new token's properties, in its registration. */
  terms: z
    .strictObject({
      name: z.string(),
      symbol: z.string(),
      baseUnitName: z.string(),
      subUnitName: z.string(),
      unitScale: z.number().positive(),
      privacyType: z.enum(["hidden", "public", "unlimited"]),
      plannedTotalSupply: z.number().positive(),
    })
    .optional(),
  /** Set if a sponsor pays the fee. The transaction must be sent by this time (in ms). */
  sponsoredUntil: z.number().optional(),
});

const signedSchema = z.strictObject({
  draft: z.string(),
  /** The key that the account's address is derived from. */
  key: z.string().regex(/^[0-9a-f]{64,128}$/),
  signature: z.string().regex(/^[0-9a-f]{128}$/),
  sponsorBinding: z.string().optional(),
});

export type Draft = z.infer<typeof draftSchema>;
type Signed = z.infer<typeof signedSchema>;

const sha256 = (text: string) => createHash("sha256").update(text).digest("hex");

export const txidOf = (draft: string): string => sha256(draft);

/** Ties the sponsor's consent, or a token's witness data, to one draft. */
export const bindingOf = (kind: "sponsor" | "witness", draft: string): string =>
  sha256(`${kind}:${draft}`);

export const pack = (text: string): string => Buffer.from(text).toString("base64url");
export const unpack = (packed: string): string => Buffer.from(packed, "base64url").toString();

function parse<T>(schema: z.ZodType<T>, text: string): T {
  try {
    return schema.parse(JSON.parse(text));
  } catch {
    throw new ChainError("invalid", "This is no transaction of this node.");
  }
}

export const parseDraft = (text: string): Draft => parse(draftSchema, text);

export const sign = (draft: string, key: string, secret: string, sponsorBinding?: string): string =>
  pack(
    JSON.stringify({
      draft,
      key,
      signature: signWith(secret, Buffer.from(txidOf(draft), "hex")),
      sponsorBinding,
    } satisfies Signed),
  );

/** Throws unless the key's own spend key signed exactly this draft. */
export function verifySigned(packed: string): Signed {
  const signed = parse(signedSchema, unpack(packed));
  const message = Buffer.from(txidOf(signed.draft), "hex");
  if (!isSignedBy(signed.key, message, signed.signature)) {
    throw new ChainError("final", "The transaction is not signed by its account.");
  }
  return signed;
}
