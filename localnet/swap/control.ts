// Commands that let tests control the swap relay.
import { z } from "zod";
import { type Network, networkSchema } from "../mainOrTest";
import type { ServiceContext } from "../service";
import { coinChains, COINS } from "../thorchain/coins";
import { KINDS } from "../thorchain/quotes";
import { type Creation, reject } from "./creation";
import { type Order, STATUSES } from "./orders";
import { depositsOf } from "./progress";
import { hotWalletOf } from "./hotWallets";
import { inBaseUnits, type Terms } from "./terms";

const createSchema = z.strictObject({
  network: networkSchema,
  direction: z.enum(["buy_nvt", "sell_nvt"]).default("buy_nvt"),
  chain: z.enum(["bsc", "ethereum", "tron"]).default("ethereum"),
  token: z.enum(["usdt", "usdc"]).default("usdt"),
  /** In whole tokens. */
  amount: z.string().default("10"),
  /** How a buy pays its network fee. */
  gas: z.enum(["native", "gasless_v2", "usdt", "usdc"]).default("native"),
  /** The user's wallet on the order's chain, and their account on the main chain. */
  wallet: z.string(),
  account: z.string(),
});
const membersSchema = z.record(z.string(), z.unknown());
const wishSchema = z.strictObject({
  id: z.string(),
  secondsLeft: z.int().nonnegative().optional(),
  /** The order stays at this status; null lets it continue. */
  heldAt: z.enum(STATUSES).nullable().optional(),
  /** The relay doesn't see the deposit for this many seconds, or until the user reports it. */
  blindFor: z.union([z.number(), z.literal("notice")]).optional(),
  refund: z.boolean().optional(),
  /** How many payments the payout is split into. */
  payments: z.int().positive().optional(),
  /** The next submission needs a new signature for its approval. */
  newApproval: z.boolean().optional(),
  riskFee: membersSchema.optional(),
  /** Fields to override in the relay's responses: in the order, and in its gasless details. */
  order: membersSchema.optional(),
  gasless: membersSchema.optional(),
});
const payTogetherSchema = z.strictObject({ ids: z.array(z.string()).min(2) });
const refuseSchema = z.strictObject({
  at: z.enum(["create", "submit"]),
  code: z.string(),
  message: z.string().optional(),
  status: z.int().min(400).max(599).default(400),
});
const decimal = z.string().regex(/^\d+(\.\d+)?$/);
const changeSchema = z.strictObject({
  buyFee: decimal.optional(),
  sellFee: decimal.optional(),
  least: decimal.optional(),
  most: decimal.optional(),
  gasFee: z.string().regex(/^\d+$/).optional(),
  isEnabled: z.boolean().optional(),
  /** How long an order stays at each status, in ms. */
  pause: z.int().nonnegative().optional(),
});
const maintainSchema = z.strictObject({
  direction: z.enum(KINDS),
  chain: z.enum(coinChains),
  /** Ends the maintenance. */
  isOver: z.boolean().default(false),
});
const idSchema = z.strictObject({ id: z.string() });

/** A pair that's under maintenance, as the relay reports it to its clients. */
export type Switch = { platform: string; direction: string; chain: string; token: string };
export type Rejection = z.output<typeof refuseSchema>;

type Relay = {
  make(network: Network, body: Creation): Promise<Order>;
  maintain(one: Switch, isOver: boolean): void;
  plan(refusal: Rejection): void;
  change(terms: Partial<Terms>, pause?: number): void;
};

export function swapControl(context: ServiceContext, relay: Relay) {
  const { swapOrders } = context;
  const findOrder = (id: string): Order =>
    swapOrders.find(id) ?? reject("SWAP_NOT_FOUND", "No such order.", 404);

  return {
    /** Creates an order, even one that the wallet's form wouldn't allow. */
    create(input: z.input<typeof createSchema>): Promise<Order> {
      const { network, gas, wallet, account, ...rest } = createSchema.parse(input);
      const isBuy = rest.direction === "buy_nvt";
      const tovi = hotWalletOf(context, { network, chain: "norvane" });
      const coin = hotWalletOf(context, { network, chain: rest.chain, token: rest.token });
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
    /** Sets what happens to one order. */
    wish(input: z.input<typeof wishSchema>) {
      const { id, secondsLeft, heldAt, blindFor, riskFee, ...wishes } = wishSchema.parse(input);
      const { forward, expiresAt, riskFee: former, wishes: before } = findOrder(id);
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
    /** Makes the relay pay out several buys of one account in a single transfer. */
    payTogether(input: z.input<typeof payTogetherSchema>) {
      const { ids } = payTogetherSchema.parse(input);
      for (const id of ids) {
        swapOrders.change(id, { wishes: { ...findOrder(id).wishes, together: ids } });
      }
    },
    /**
     * Rejects the next creation or submission. If the code is for a stale nonce, the response includes a new request.
     */
    refuseNext: (input: z.input<typeof refuseSchema>) => relay.plan(refuseSchema.parse(input)),
    /** Puts one of Thorchain's pairs under maintenance in one direction. */
    maintain(input: z.input<typeof maintainSchema>) {
      const { direction, chain, isOver } = maintainSchema.parse(input);
      const token = COINS[chain].symbol.toLowerCase();
      relay.maintain({ platform: "android", direction, chain, token }, isOver);
    },
    /** Changes the fees, the limits, and whether the relay swaps at all. */
    change(input: z.input<typeof changeSchema>) {
      const { pause, ...terms } = changeSchema.parse(input);
      relay.change(terms, pause);
    },
    /** Oldest first. */
    orders: () => swapOrders.all(),
    /** Every payment that reached the order's address, according to the chain. */
    deposits: (input: z.input<typeof idSchema>) =>
      depositsOf(context, findOrder(idSchema.parse(input).id)),
  };
}
