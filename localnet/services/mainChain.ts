// What tests order of the main chain.
import { randomBytes } from "node:crypto";
import { z } from "zod";
import { balancesOf } from "../mainChain/balances";
import { sum } from "../mainChain/coinChoice";
import { ownerAt, paidAmount } from "../mainChain/forms";
import type { Ledger } from "../mainChain/ledger";
import { type NetworkName, networkNames } from "../mainChain/networks";
import { dolvOf, KELV } from "../mainChain/tokens";
import type { Desk } from "../service";

const network = z.enum(networkNames as [NetworkName, ...NetworkName[]]).default("main");
const count = z.int().min(1);
/** "KELV", "DOLV" or a token's identifier. */
const asset = z.string().default(KELV);

const mineOrder = z.strictObject({ network, blocks: count.default(1) });
const changeOrder = z.strictObject({
  network,
  blockSeconds: z.number().positive().optional(),
  welcomeCoins: z.boolean().optional(),
  synced: z.boolean().optional(),
  sponsorFunds: z.string().regex(/^\d+$/).optional(),
});
const payOrder = z.strictObject({
  network,
  to: z.string(),
  amount: paidAmount,
  asset,
  memo: z.string().optional(),
  /** A mining reward in place of a payment. */
  mined: z.boolean().default(false),
});
const seedOrder = z.strictObject({
  network,
  to: z.string(),
  amount: paidAmount,
  asset,
  outputs: count.max(100_000).optional(),
  transactions: count.max(100_000).default(1),
  passedOn: z.boolean().default(false),
});
const addressOrder = z.strictObject({ network, address: z.string() });

export function mainChain({ mainChain: chainOf }: Desk) {
  const assetOf = (ledger: Ledger, name: string) =>
    name === "DOLV" ? dolvOf(ledger.network).identifier : name;

  return {
    /** Makes blocks at once. Outputs are free to be spent in the third block. */
    mine(order: z.input<typeof mineOrder> = {}) {
      const { network: name, blocks } = mineOrder.parse(order);
      chainOf(name).mine(blocks);
    },

    /** How fast blocks come, whether new accounts hold coins, whether accounts are synced, what the sponsor has. */
    change(order: z.input<typeof changeOrder>) {
      const { network: name, ...change } = changeOrder.parse(order);
      chainOf(name).change(change);
    },

    /** Pays to an address out of nowhere; the payment waits for its block like any other. */
    pay(order: z.input<typeof payOrder>) {
      const { network: name, to, amount, asset: what, memo, mined } = payOrder.parse(order);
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
    seed(order: z.input<typeof seedOrder>) {
      const { network: name, to, amount, asset: what, ...rest } = seedOrder.parse(order);
      const ledger = chainOf(name);
      ledger.seed({
        ...rest,
        outputs: Math.max(rest.outputs ?? 0, rest.transactions),
        to: ownerAt(ledger, to),
        asset: assetOf(ledger, what),
        amount: String(amount),
      });
    },

    balance(order: z.input<typeof addressOrder> & { asset?: string }) {
      const { network: name, address, asset: what } = addressOrder.extend({ asset }).parse(order);
      const ledger = chainOf(name);
      return balancesOf(ledger, ownerAt(ledger, address), assetOf(ledger, what));
    },

    /** What others paid to an address, oldest first. */
    payments(order: z.input<typeof addressOrder>) {
      const { network: name, address } = addressOrder.parse(order);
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
