// What tests order of the buy service.
import { z } from "zod";
import type { Deposit } from "../swap/purses";
import type { BuyOrder } from "./orders";

const digits = z.string().regex(/^\d+$/);
const decimal = z.string().regex(/^\d+(\.\d+)?$/);
const idOrder = z.strictObject({ id: z.int() });
const payOrder = idOrder.extend({
  /** What is missing, half of the whole, or so much in the currency's smallest units. */
  amount: z.union([z.enum(["rest", "half"]), digits]).default("rest"),
});
const wishOrder = idOrder.extend({
  secondsLeft: z.int().optional(),
  /** The service sees no payment for so many seconds. Until then the order doesn't expire either. */
  blindFor: z.number().nonnegative().optional(),
});
const endOrder = idOrder.extend({ status: z.enum(["failed", "exhausted"]).default("failed") });
const refuseOrder = z.strictObject({
  message: z.string().optional(),
  /** Such as "pair_disabled". */
  code: z.string().optional(),
  status: z.int().min(400).max(599).default(400),
});
const changeOrder = z.strictObject({
  /** How much of a coin a dollar buys; null follows the prices again. */
  rates: z.partialRecord(z.enum(["KELV", "DORU", "TOVI"]), decimal.nullable()).optional(),
  /** KELV that can still be sold, in its smallest units. */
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
  /** How long an order stays at each step, in ms. */
  pause: z.int().nonnegative().optional(),
});

export type Refusal = z.output<typeof refuseOrder>;
export type Change = z.output<typeof changeOrder>;
export type Part = z.output<typeof payOrder>["amount"];

type Service = {
  orderNamed(id: number): BuyOrder;
  all(): BuyOrder[];
  payFor(order: BuyOrder, part: Part): Promise<string | undefined>;
  paymentsOf(order: BuyOrder): Promise<Deposit[]>;
  move(order: BuyOrder, part: Partial<BuyOrder>): void;
  end(order: BuyOrder, status: BuyOrder["status"]): void;
  plan(refusal: Refusal): void;
  change(change: Change): void;
};

export const buyControl = (service: Service) => ({
  /** Pays from an outside wallet. Resolves to the transaction's hash, or to null when nothing is missing. */
  async pay(order: z.input<typeof payOrder>) {
    const { id, amount } = payOrder.parse(order);
    return { hash: (await service.payFor(service.orderNamed(id), amount)) ?? null };
  },
  /** Its time, and when its payments count. */
  wish(order: z.input<typeof wishOrder>) {
    const { id, secondsLeft, blindFor } = wishOrder.parse(order);
    const found = service.orderNamed(id);
    const now = Date.now();
    service.move(found, {
      ...(secondsLeft !== undefined && {
        createdAt: now + (secondsLeft - found.validity) * 1000,
      }),
      ...(blindFor !== undefined && { blindUntil: now + blindFor * 1000 }),
    });
  },
  end(order: z.input<typeof endOrder>) {
    const { id, status } = endOrder.parse(order);
    service.end(service.orderNamed(id), status);
  },
  /** Refuses the next creation. */
  refuseNext: (order: z.input<typeof refuseOrder>) => service.plan(refuseOrder.parse(order)),
  /** Rates, stock, the bonus and the pace. */
  change: (order: z.input<typeof changeOrder>) => service.change(changeOrder.parse(order)),
  /** Oldest first. */
  orders: () => service.all(),
  /** Every payment that has reached the order's address, late and second ones too, as the chain tells it. */
  payments: (order: z.input<typeof idOrder>) =>
    service.paymentsOf(service.orderNamed(idOrder.parse(order).id)),
});
