// Commands that let tests control the swaps through Thorchain.
import { z } from "zod";
import { networkSchema } from "../mainOrTest";
import type { ServiceContext } from "../service";
import { reject } from "../swap/creation";
import { inBaseUnits } from "../swap/terms";
import { coinChains, COINS } from "./coins";
import { makeOrder, requireOffer } from "./creation";
import { OUTCOMES, isBuy, type Order, STATUSES } from "./orders";
import { paymentsFor } from "./progress";
import { KINDS, type Terms, TOVI_DECIMALS } from "./quotes";

const chainSchema = z.enum(coinChains);
const createSchema = z.strictObject({
  network: networkSchema,
  kind: z.enum(KINDS).default("tovi_buy"),
  chain: chainSchema.default("ethereum"),
  /** In whole coins for a buy, in whole tokens for a sell. Worth 50 dollars by default. */
  amount: z.string().optional(),
  /** The user's Ethereum wallet, whose key signs their requests. */
  owner: z.string().regex(/^0x[0-9a-fA-F]{40}$/),
  /** The user's wallet on the coin's chain. The Ethereum wallet by default. */
  wallet: z.string().optional(),
  /** The user's account on the main chain. */
  account: z.string(),
});
const membersSchema = z.record(z.string(), z.unknown());
const wishSchema = z.strictObject({
  id: z.string(),
  secondsLeft: z.int().nonnegative().optional(),
  /** The order stays at this status; null lets it continue. */
  heldAt: z.enum(STATUSES).nullable().optional(),
  end: z.enum(OUTCOMES).optional(),
  /**
   * Fields to override in the relay's responses, in the order and in its payment instruction: {"terms.amount_in": "1"}.
   */
  order: membersSchema.optional(),
  instruction: membersSchema.optional(),
});
const haltSchema = z.strictObject({
  chain: chainSchema,
  /** "trading_halted", "pool_unavailable", "asset_disabled", or "asset_not_configured"; null ends the halt. */
  reason: z.string().nullable().default("trading_halted"),
});
const refuseSchema = z.strictObject({
  at: z.enum(["quote", "create", "instruction", "report", "cancel"]),
  code: z.string(),
  status: z.int().min(400).max(599).default(409),
  /** Sent along with the code "active_order". */
  existingOrderId: z.string().optional(),
});
const dollarsSchema = z.number().positive().optional();
const changeSchema = z.strictObject({
  least: dollarsSchema,
  most: dollarsSchema,
  recommendedLeast: dollarsSchema,
  recommendedMost: dollarsSchema,
  depth: dollarsSchema,
  /** How long an order stays at each status, in ms. */
  pause: z.int().nonnegative().optional(),
  /** How long quotes are valid. */
  quoteSeconds: z.number().nonnegative().optional(),
});
const idSchema = z.strictObject({ id: z.string() });

export type Rejection = z.output<typeof refuseSchema>;
type Settings = { terms: Terms; pause: number; quoteSeconds: number };

type Relay = {
  settings(): Settings;
  change(settings: Partial<Settings>): void;
  halt(chain: string, reason: string | undefined): void;
  plan(refusal: Rejection): void;
  take(order: Order): void;
  answerOf(order: Order): unknown;
};

const FIFTY_DOLLARS = 50;

export function thorchainControl(context: ServiceContext, relay: Relay) {
  const { thorchainOrders, prices } = context;
  const findOrder = (id: string): Order =>
    thorchainOrders.find(id) ?? reject("not_found", "No such order.", 404);

  return {
    /** Creates an order and resolves to it as the relay reports it. */
    async create(input: z.input<typeof createSchema>) {
      const { kind, chain: name, owner, wallet = owner, ...rest } = createSchema.parse(input);
      const isBought = kind === "tovi_buy";
      const { symbol, decimals } = COINS[name];
      const price = isBought ? Number(prices.of(symbol)) : 1;
      const { amount = (FIFTY_DOLLARS / price).toFixed(6), network: net, account } = rest;
      const amountIn = String(inBaseUnits(amount, isBought ? decimals : TOVI_DECIMALS));
      const made = await makeOrder(context, {
        network: net,
        owner: owner.toLowerCase(),
        wallet,
        account,
        offer: requireOffer(context, relay.settings().terms, { kind, chain: name, amountIn }),
      });
      relay.take(made);
      return relay.answerOf(made);
    },
    /** Sets what happens to one order. */
    wish(input: z.input<typeof wishSchema>) {
      const { id, secondsLeft, heldAt, ...wishes } = wishSchema.parse(input);
      const found = findOrder(id);
      const possibleEnds = isBuy(found)
        ? ["completed", "coin_refunded"]
        : ["completed", "retried", "tovi_restored", "stablecoin_delivered"];
      if (wishes.end && !possibleEnds.includes(wishes.end)) {
        reject(
          "invalid_end",
          `The order can only end as one of these: ${possibleEnds.join(", ")}.`,
        );
      }
      thorchainOrders.change(id, {
        ...(secondsLeft !== undefined && { expiresAt: Date.now() + secondsLeft * 1000 }),
        wishes: {
          ...found.wishes,
          ...wishes,
          ...(heldAt !== undefined && { heldAt: heldAt ?? undefined }),
        },
      });
    },
    /** Halts or resumes swaps of a coin, in both directions. */
    halt(input: z.input<typeof haltSchema>) {
      const { chain: name, reason } = haltSchema.parse(input);
      relay.halt(name, reason ?? undefined);
    },
    /** Rejects the next call of this kind. */
    refuseNext: (input: z.input<typeof refuseSchema>) => relay.plan(refuseSchema.parse(input)),
    /** Changes the allowed range, the recommended range, and the pools' depth (all in dollars), and the times. */
    change(input: z.input<typeof changeSchema>) {
      const { terms, ...times } = relay.settings();
      const {
        pause = times.pause,
        quoteSeconds = times.quoteSeconds,
        ...wanted
      } = changeSchema.parse(input);
      relay.change({ pause, quoteSeconds, terms: { ...terms, ...wanted } });
    },
    /** Oldest first, as the relay reports them. */
    orders: () => thorchainOrders.all().map(relay.answerOf),
    /** Every payment for the order that reached its vault or address, according to the chain, reported or not. */
    payments: (input: z.input<typeof idSchema>) =>
      paymentsFor(context, findOrder(idSchema.parse(input).id)),
  };
}
