// What tests order of the main chain.
import { randomBytes } from "node:crypto";
import { z } from "zod";
import { balancesOf } from "../mainChain/balances";
import { sum } from "../mainChain/coinChoice";
import { ownerAt, positiveAmountSchema } from "../mainChain/schemas";
import type { Ledger } from "../mainChain/ledger";
import { type NetworkName, networkNames } from "../mainChain/networks";
import { dolvOf, KELV } from "../mainChain/tokens";
import type { ServiceContext } from "../service";

const networkSchema = z.enum(networkNames as [NetworkName, ...NetworkName[]]).default("main");
const count = z.int().min(1);
/** "KELV", "DOLV" or a token's identifier. */
const assetSchema = z.string().default(KELV);

const mineSchema = z.strictObject({ network: networkSchema, blocks: count.default(1) });
const changeSchema = z.strictObject({
  network: networkSchema,
  blockSeconds: z.number().positive().optional(),
  welcomeCoins: z.boolean().optional(),
  synced: z.boolean().optional(),
  sponsorFunds: z.string().regex(/^\d+$/).optional(),
});
const paySchema = z.strictObject({
  network: networkSchema,
  to: z.string(),
  amount: positiveAmountSchema,
  asset: assetSchema,
  memo: z.string().optional(),
  /** A mining reward in place of a payment. */
  mined: z.boolean().default(false),
});
const seedSchema = z.strictObject({
  network: networkSchema,
  to: z.string(),
  amount: positiveAmountSchema,
  asset: assetSchema,
  outputs: count.max(100_000).optional(),
  transactions: count.max(100_000).default(1),
  passedOn: z.boolean().default(false),
});
const addressSchema = z.strictObject({ network: networkSchema, address: z.string() });

export function mainChain({ mainChain: chainOf }: ServiceContext) {
  const assetOf = (ledger: Ledger, name: string) =>
    name === "DOLV" ? dolvOf(ledger.network).identifier : name;

  return {
    /** Makes blocks at once. Outputs are free to be spent in the third block. */
    mine(input: z.input<typeof mineSchema> = {}) {
      const { network: name, blocks } = mineSchema.parse(input);
      chainOf(name).mine(blocks);
    },

    /** How fast blocks come, whether new accounts hold coins, whether accounts are synced, what the sponsor has. */
    change(input: z.input<typeof changeSchema>) {
      const { network: name, ...change } = changeSchema.parse(input);
      chainOf(name).change(change);
    },

    /** Pays to an address out of nowhere; the payment waits for its block like any other. */
    pay(input: z.input<typeof paySchema>) {
      const { network: name, to, amount, asset: what, memo, mined } = paySchema.parse(input);
      const ledger = chainOf(name);
      const paid = assetOf(ledger, what);
      const { txid } = ledger.issue({
        kind: mined ? "coinbase" : "transfer",
        nonce: randomBytes(16).toString("hex"),
        memo,
        ...(paid !== KELV && { token: paid }),
        from: ledger.serviceAddress("faucet"),
        outputs: [
          {
            to: ownerAt(ledger, to),
            asset: paid,
            amount: String(amount),
          },
        ],
      });
      return { txid };
    },

    /**
     * Gives an address a past: `outputs` of one amount each, dealt out to old `transactions`. With `passedOn`
     * every one of them was sent away again, which leaves rows without a balance.
     */
    seed(input: z.input<typeof seedSchema>) {
      const { network: name, to, amount, asset: what, ...rest } = seedSchema.parse(input);
      const ledger = chainOf(name);
      ledger.seed({
        ...rest,
        outputs: Math.max(rest.outputs ?? 0, rest.transactions),
        to: ownerAt(ledger, to),
        asset: assetOf(ledger, what),
        amount: String(amount),
      });
    },

    balance(input: z.input<typeof addressSchema> & { asset?: string }) {
      const {
        network: name,
        address,
        asset: what,
      } = addressSchema.extend({ asset: assetSchema }).parse(input);
      const ledger = chainOf(name);
      return balancesOf(ledger, ownerAt(ledger, address), assetOf(ledger, what));
    },

    /** What others paid to an address, oldest first. */
    payments(input: z.input<typeof addressSchema>) {
      const { network: name, address } = addressSchema.parse(input);
      const ledger = chainOf(name);
      const owner = ownerAt(ledger, address);
      return ledger
        .historyOf(owner)
        .filter(
          ({ from, outputs }) => from !== owner && outputs.some((coin) => coin.owner === owner),
        )
        .map(({ txid, from, memo, height = -1, token = KELV, outputs }) => {
          const mine = outputs.filter((coin) => coin.owner === owner && coin.asset === token);
          return { txid, from, memo, blockHeight: height, asset: token, amount: String(sum(mine)) };
        });
    },
  };
}
