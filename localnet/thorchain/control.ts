// What tests order of the swaps through Thorchain.
import { z } from "zod";
import { network } from "../mainOrTest";
import type { Desk } from "../service";
import { refuse } from "../swap/creation";
import { inBaseUnits } from "../swap/terms";
import { coinChains, COINS } from "./coins";
import { makeOrder, offerOrRefuse } from "./creation";
import { ENDS, isBuy, type Order, STATUSES } from "./orders";
import { paymentsFor } from "./progress";
import { KINDS, type Terms, TOVI_DECIMALS } from "./quotes";

const chain = z.enum(coinChains);
const createOrder = z.strictObject({
  network,
  kind: z.enum(KINDS).default("tovi_buy"),
  chain: chain.default("ethereum"),
  /** In whole coins for a buy, in whole tokens for a sell; worth 50 dollars when left out. */
  amount: z.string().optional(),
  /** The user's Ethereum wallet: its key signs his requests. */
  owner: z.string().regex(/^0x[0-9a-fA-F]{40}$/),
  /** His wallet on the coin's chain; the Ethereum wallet when left out. */
  wallet: z.string().optional(),
  /** His account on the main chain. */
  account: z.string(),
});
const members = z.record(z.string(), z.unknown());
const wishOrder = z.strictObject({
  id: z.string(),
  secondsLeft: z.int().nonnegative().optional(),
  /** It stays at this status; null lets it go on. */
  heldAt: z.enum(STATUSES).nullable().optional(),
  end: z.enum(ENDS).optional(),
  /** Members of the order and of its payment instruction, to be told so whatever is true: {"terms.amount_in": "1"}. */
  order: members.optional(),
  instruction: members.optional(),
});
const haltOrder = z.strictObject({
  chain,
  /** "trading_halted", "pool_unavailable", "asset_disabled" or "asset_not_configured"; null ends the halt. */
  reason: z.string().nullable().default("trading_halted"),
});
const refuseOrder = z.strictObject({
  at: z.enum(["quote", "create", "instruction", "report", "cancel"]),
  code: z.string(),
  status: z.int().min(400).max(599).default(409),
  /** Goes with "active_order". */
  existingOrderId: z.string().optional(),
});
const dollars = z.number().positive().optional();
const changeOrder = z.strictObject({
  least: dollars,
  most: dollars,
  recommendedLeast: dollars,
  recommendedMost: dollars,
  depth: dollars,
  /** How long an order stays at each status, in ms. */
  pause: z.int().nonnegative().optional(),
  /** How long quotes hold. */
  quoteSeconds: z.number().nonnegative().optional(),
});
const idOrder = z.strictObject({ id: z.string() });

export type Refusal = z.output<typeof refuseOrder>;
type Settings = { terms: Terms; pause: number; quoteSeconds: number };

type Relay = {
  settings(): Settings;
  change(settings: Partial<Settings>): void;
  halt(chain: string, reason: string | undefined): void;
  plan(refusal: Refusal): void;
  take(order: Order): void;
  answerOf(order: Order): unknown;
};

const FIFTY_DOLLARS = 50;

export function thorchainControl(desk: Desk, relay: Relay) {
  const { thorchainOrders, prices } = desk;
  const orderNamed = (id: string): Order =>
    thorchainOrders.find(id) ?? refuse("not_found", "No such order.", 404);

  return {
    /** Makes an order as the relay's own answer tells it. */
    async create(order: z.input<typeof createOrder>) {
      const { kind, chain: name, owner, wallet = owner, ...rest } = createOrder.parse(order);
      const isBought = kind === "tovi_buy";
      const { symbol, decimals } = COINS[name];
      const price = isBought ? Number(prices.of(symbol)) : 1;
      const { amount = (FIFTY_DOLLARS / price).toFixed(6), network: net, account } = rest;
      const amountIn = String(inBaseUnits(amount, isBought ? decimals : TOVI_DECIMALS));
      const made = await makeOrder(desk, {
        network: net,
        owner: owner.toLowerCase(),
        wallet,
        account,
        offer: offerOrRefuse(desk, relay.settings().terms, { kind, chain: name, amountIn }),
      });
      relay.take(made);
      return relay.answerOf(made);
    },
    /** What is to happen with one order. */
    wish(order: z.input<typeof wishOrder>) {
      const { id, secondsLeft, heldAt, ...wishes } = wishOrder.parse(order);
      const found = orderNamed(id);
      const isOfItsKind = isBuy(found)
        ? ["completed", "coin_refunded"]
        : ["completed", "retried", "tovi_restored", "stablecoin_delivered"];
      if (wishes.end && !isOfItsKind.includes(wishes.end)) {
        refuse("invalid_end", `This order ends in one of: ${isOfItsKind.join(", ")}.`);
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
    /** Stops or frees a coin, in both directions. */
    halt(order: z.input<typeof haltOrder>) {
      const { chain: name, reason } = haltOrder.parse(order);
      relay.halt(name, reason ?? undefined);
    },
    /** Refuses the next such call. */
    refuseNext: (order: z.input<typeof refuseOrder>) => relay.plan(refuseOrder.parse(order)),
    /** The range that can be swapped, the recommended one and the pools' depth in dollars, and the times. */
    change(order: z.input<typeof changeOrder>) {
      const { terms, ...times } = relay.settings();
      const {
        pause = times.pause,
        quoteSeconds = times.quoteSeconds,
        ...wanted
      } = changeOrder.parse(order);
      relay.change({ pause, quoteSeconds, terms: { ...terms, ...wanted } });
    },
    /** Oldest first, as the relay answers them. */
    orders: () => thorchainOrders.all().map(relay.answerOf),
    /** Every payment for the order that has reached its vault or address, as the chain tells it, reported or not. */
    payments: (order: z.input<typeof idOrder>) =>
      paymentsFor(desk, orderNamed(idOrder.parse(order).id)),
  };
}
