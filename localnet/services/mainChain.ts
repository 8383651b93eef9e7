// Commands that let tests control the main chain.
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
/** "KELV", "DOLV", or a token's identifier. */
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
  /** Issues a mining reward instead of a payment. */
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
    /** Mines blocks immediately. An output can be spent once it has three confirmations. */
    mine(input: z.input<typeof mineSchema> = {}) {
      const { network: name, blocks } = mineSchema.parse(input);
      chainOf(name).mine(blocks);
    },

    /**
     * Sets how fast blocks come, whether new accounts get coins, whether accounts are synced, and how much the sponsor
     * has.
     */
    change(input: z.input<typeof changeSchema>) {
      const { network: name, ...change } = changeSchema.parse(input);
      chainOf(name).change(change);
    },

    /** Pays an address from the faucet. The payment goes into the next block. */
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
     * Gives an address a history: `outputs` of the same amount, spread over `transactions` in the past. With
     * `passedOn`, each output was sent away again, which leaves a long history and no balance.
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

    /** Payments from others to an address, oldest first. */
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
