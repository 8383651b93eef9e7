// What tests order of the swap relay.
import { z } from "zod";
import { type Network, network } from "../mainOrTest";
import type { Desk } from "../service";
import { coinChains, COINS } from "../thorchain/coins";
import { KINDS } from "../thorchain/quotes";
import { type Creation, refuse } from "./creation";
import { type Order, STATUSES } from "./orders";
import { depositsOf } from "./progress";
import { hotWalletOf } from "./purses";
import { inBaseUnits, type Terms } from "./terms";

const createOrder = z.strictObject({
  network,
  direction: z.enum(["buy_nvt", "sell_nvt"]).default("buy_nvt"),
  chain: z.enum(["bsc", "ethereum", "tron"]).default("ethereum"),
  token: z.enum(["usdt", "usdc"]).default("usdt"),
  /** In whole tokens. */
  amount: z.string().default("10"),
  /** How a buy pays its network fee. */
  gas: z.enum(["native", "gasless_v2", "usdt", "usdc"]).default("native"),
  /** The user's wallet on the order's chain, and his account on the main chain. */
  wallet: z.string(),
  account: z.string(),
});
const members = z.record(z.string(), z.unknown());
const wishOrder = z.strictObject({
  id: z.string(),
  secondsLeft: z.int().nonnegative().optional(),
  /** It stays at this status; null lets it go on. */
  heldAt: z.enum(STATUSES).nullable().optional(),
  /** The relay doesn't see the deposit for so many seconds, or before the user's notice. */
  blindFor: z.union([z.number(), z.literal("notice")]).optional(),
  refund: z.boolean().optional(),
  /** In so many payments. */
  payments: z.int().positive().optional(),
  /** The next submission needs its approval signed once more. */
  newApproval: z.boolean().optional(),
  riskFee: members.optional(),
  /** Members of the order and of its gasless detail, to be told so whatever is true. */
  order: members.optional(),
  gasless: members.optional(),
});
const togetherOrder = z.strictObject({ ids: z.array(z.string()).min(2) });
const refuseOrder = z.strictObject({
  at: z.enum(["create", "submit"]),
  code: z.string(),
  message: z.string().optional(),
  status: z.int().min(400).max(599).default(400),
});
const amount = z.string().regex(/^\d+(\.\d+)?$/);
const changeOrder = z.strictObject({
  buyFee: amount.optional(),
  sellFee: amount.optional(),
  least: amount.optional(),
  most: amount.optional(),
  gasFee: z.string().regex(/^\d+$/).optional(),
  isEnabled: z.boolean().optional(),
  /** How long an order stays at each status, in ms. */
  pause: z.int().nonnegative().optional(),
});
const maintainOrder = z.strictObject({
  direction: z.enum(KINDS),
  chain: z.enum(coinChains),
  /** Ends it. */
  isOver: z.boolean().default(false),
});
const idOrder = z.strictObject({ id: z.string() });

/** As the relay tells it to its clients. */
export type Switch = { platform: string; direction: string; chain: string; token: string };
export type Refusal = z.output<typeof refuseOrder>;

type Relay = {
  make(network: Network, body: Creation): Promise<Order>;
  maintain(one: Switch, isOver: boolean): void;
  plan(refusal: Refusal): void;
  change(terms: Partial<Terms>, pause?: number): void;
};

export function swapControl(desk: Desk, relay: Relay) {
  const { swapOrders } = desk;
  const orderNamed = (id: string): Order =>
    swapOrders.find(id) ?? refuse("SWAP_NOT_FOUND", "No such order.", 404);

  return {
    /** Makes an order, also one that no form makes. Resolves to it. */
    create(order: z.input<typeof createOrder>): Promise<Order> {
      const { network, gas, wallet, account, ...rest } = createOrder.parse(order);
      const isBuy = rest.direction === "buy_nvt";
      const tovi = hotWalletOf(desk, { network, chain: "norvane" });
      const coin = hotWalletOf(desk, { network, chain: rest.chain, token: rest.token });
      return relay.make(network, {
        ...rest,
        amount: String(inBaseUnits(rest.amount, (isBuy ? coin : tovi).decimals)),
        recipient: isBuy ? account : wallet,
        from_address: wallet,
        user_norvane_address: account,
        nvt_identifier: tovi.address,
        gas_payment_method: gas,
      });
    },
    /** What is to happen with one order. */
    wish(order: z.input<typeof wishOrder>) {
      const { id, secondsLeft, heldAt, blindFor, riskFee, ...wishes } = wishOrder.parse(order);
      const { forward, expiresAt, riskFee: former, wishes: before } = orderNamed(id);
      const end = secondsLeft === undefined ? expiresAt : Date.now() + secondsLeft * 1000;
      const moved = Math.round((end - expiresAt) / 1000);
      const now = Date.now();
      swapOrders.change(id, {
        expiresAt: end,
        forward: forward && { ...forward, deadline: forward.deadline + moved },
        riskFee: riskFee ?? former,
        wishes: {
          ...before,
          ...wishes,
          ...(heldAt !== undefined && { heldAt: heldAt ?? undefined }),
          ...(blindFor !== undefined && {
            blindUntil: blindFor === "notice" ? blindFor : now + blindFor * 1000,
          }),
        },
      });
    },
    /** Buys of one account, which are then paid by one transfer. */
    payTogether(order: z.input<typeof togetherOrder>) {
      const { ids } = togetherOrder.parse(order);
      for (const id of ids) {
        swapOrders.change(id, { wishes: { ...orderNamed(id).wishes, together: ids } });
      }
    },
    /** Refuses the next creation or submission. A stale nonce comes with its replacement. */
    refuseNext: (order: z.input<typeof refuseOrder>) => relay.plan(refuseOrder.parse(order)),
    /** Puts one of Thorchain's pairs under maintenance in one direction. */
    maintain(order: z.input<typeof maintainOrder>) {
      const { direction, chain, isOver } = maintainOrder.parse(order);
      const token = COINS[chain].symbol.toLowerCase();
      relay.maintain({ platform: "android", direction, chain, token }, isOver);
    },
    /** Fees, limits and whether the relay swaps at all. */
    change(order: z.input<typeof changeOrder>) {
      const { pause, ...terms } = changeOrder.parse(order);
      relay.change(terms, pause);
    },
    /** Oldest first. */
    orders: () => swapOrders.all(),
    /** Every payment that has reached the order's address, as the chain tells it. */
    deposits: (order: z.input<typeof idOrder>) =>
      depositsOf(desk, orderNamed(idOrder.parse(order).id)),
  };
}
