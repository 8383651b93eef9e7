// Commands that let tests control the buy service.
import { z } from "zod";
import type { Deposit } from "../swap/hotWallets";
import type { BuyOrder } from "./orders";

const digits = z.string().regex(/^\d+$/);
const decimal = z.string().regex(/^\d+(\.\d+)?$/);
const idSchema = z.strictObject({ id: z.int() });
const paySchema = idSchema.extend({
  /** What's left to pay, half of the total, or an amount in the currency's smallest units. */
  amount: z.union([z.enum(["rest", "half"]), digits]).default("rest"),
});
const wishSchema = idSchema.extend({
  secondsLeft: z.int().optional(),
  /** For this many seconds, the service sees no payments and the order can't expire. */
  blindFor: z.number().nonnegative().optional(),
});
const endSchema = idSchema.extend({ status: z.enum(["failed", "exhausted"]).default("failed") });
const refuseSchema = z.strictObject({
  message: z.string().optional(),
  /** Such as "pair_disabled". */
  code: z.string().optional(),
  status: z.int().min(400).max(599).default(400),
});
const changeSchema = z.strictObject({
  /** How much of each coin one dollar buys. Null restores the usual rate. */
  rates: z.partialRecord(z.enum(["KELV", "DORU", "TOVI"]), decimal.nullable()).optional(),
  /** The KELV left to sell, in its smallest units. */
  stock: digits.optional(),
  bonus: z
    .strictObject({
      enabled: z.boolean(),
      startTime: z.string(),
      endTime: z.string(),
      totalLimit: digits,
      totalAirdropped: digits,
      ratio: decimal,
    })
    .partial()
    .optional(),
  /** How long an order waits before each step, in ms. */
  pause: z.int().nonnegative().optional(),
});

export type Rejection = z.output<typeof refuseSchema>;
export type Change = z.output<typeof changeSchema>;
export type PaymentPart = z.output<typeof paySchema>["amount"];

type Service = {
  findOrder(id: number): BuyOrder;
  all(): BuyOrder[];
  payFor(order: BuyOrder, part: PaymentPart): Promise<string | undefined>;
  paymentsOf(order: BuyOrder): Promise<Deposit[]>;
  move(order: BuyOrder, changes: Partial<BuyOrder>): void;
  end(order: BuyOrder, status: BuyOrder["status"]): void;
  plan(rejection: Rejection): void;
  change(change: Change): void;
};

export const buyControl = (service: Service) => ({
  /** Pays from an external wallet. `hash` is the transaction's, or null if there was nothing left to pay. */
  async pay(input: z.input<typeof paySchema>) {
    const { id, amount } = paySchema.parse(input);
    return { hash: (await service.payFor(service.findOrder(id), amount)) ?? null };
  },
  /** Sets when the order expires and when the service starts to see its payments. */
  wish(input: z.input<typeof wishSchema>) {
    const { id, secondsLeft, blindFor } = wishSchema.parse(input);
    const found = service.findOrder(id);
    const now = Date.now();
    service.move(found, {
      ...(secondsLeft !== undefined && {
        createdAt: now + (secondsLeft - found.validity) * 1000,
      }),
      ...(blindFor !== undefined && { blindUntil: now + blindFor * 1000 }),
    });
  },
  end(input: z.input<typeof endSchema>) {
    const { id, status } = endSchema.parse(input);
    service.end(service.findOrder(id), status);
  },
  /** Makes the service refuse the next new order. */
  refuseNext: (input: z.input<typeof refuseSchema>) => service.plan(refuseSchema.parse(input)),
  /** Changes the rates, the stock, the bonus, and the pause between steps. */
  change: (input: z.input<typeof changeSchema>) => service.change(changeSchema.parse(input)),
  /** Oldest first. */
  orders: () => service.all(),
  /** Every payment to the order's address that is on the chain, including late and repeated ones. */
  payments: (input: z.input<typeof idSchema>) =>
    service.paymentsOf(service.findOrder(idSchema.parse(input).id)),
});
