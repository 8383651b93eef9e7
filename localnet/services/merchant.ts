// A merchant who sells for KELV and the dollar token: by a code on his computer page, and by the checkout page that the
// wallet opens itself.
import { z } from "zod";
import { network } from "../mainOrTest";
import { linkOf, merchantAnswers } from "../merchant/answers";
import { assetOf, codeOf, openMerchantOrders, type Order } from "../merchant/orders";
import { merchantPages } from "../merchant/pages";
import { openShopPages, processingPath } from "../merchant/shop";
import { Refusal } from "../mainChain/refusal";
import { type Call, type Desk, Reply } from "../service";

const seconds = z.number().nonnegative().optional();
const newOrder = z.strictObject({
  network,
  currency: z.enum(["KELV", "TOVI"]).default("KELV"),
  amount: z
    .string()
    .regex(/^\d+(\.\d+)?$/)
    .default("1.5"),
  /** How long the quote holds. */
  seconds,
});
const idOrder = z.strictObject({ id: z.string() });
const codeOrder = idOrder.extend({ seconds });
const changeOrder = idOrder.extend({ members: z.record(z.string(), z.unknown()) });
const answerOrder = z.strictObject({
  /** To the same answer at another address: whoever follows gets it. */
  redirect: z.boolean().default(false),
  /** In seconds, or a date. */
  retryAfter: z.union([z.number(), z.string()]).optional(),
  status: z.int().min(300).max(599).optional(),
  body: z.unknown().optional(),
});

export function merchant(desk: Desk) {
  const orders = openMerchantOrders(desk);
  const plan = desk.keep<z.output<typeof answerOrder> | null>("merchantAnswer", () => null);
  const takePlanned = ({ path, query }: Call): Reply | undefined => {
    if (!plan.value) return undefined;
    const { redirect, retryAfter, status = redirect ? 307 : 429, body } = plan.value;
    plan.set(null);
    return new Reply(status, body, {
      ...(redirect && { location: `${path}?${new URLSearchParams([...query, ["moved", "1"]])}` }),
      ...(retryAfter !== undefined && { "retry-after": String(retryAfter) }),
    });
  };
  merchantAnswers(desk, orders, takePlanned);
  merchantPages(desk, orders);
  const shop = openShopPages(desk, orders);

  const orderNamed = (order: { id: string }): Order => {
    const found = orders.find(({ id }) => id === order.id);
    if (!found) throw new Refusal("invalid", `There is no order "${order.id}".`);
    return found;
  };
  const linkTo = (order: Order) =>
    linkOf(order, orders.addressOn(order.network), desk.outsideOrigin());

  return {
    /** An order by a code. Resolves to its id and the link in the code. */
    order(order: z.input<typeof newOrder> = {}) {
      const added = orders.add({ ...newOrder.parse(order), way: "pcQr" });
      return { id: added.id, link: linkTo(added) };
    },
    /** An order of the checkout page: what that page asks the wallet to pay, but for who and where he is. */
    checkout(order: z.input<typeof newOrder> = {}) {
      const added = orders.add({ ...newOrder.parse(order), way: "checkout" });
      const { id, network, currency, amount, memo } = added;
      const { until } = codeOf(added);
      const merchantOrigin = desk.outsideOrigin();
      return {
        source: "webview" as const,
        orderId: id,
        to: orders.addressOn(network),
        tokenName: currency,
        ...(currency === "TOVI" && { identifier: assetOf(added).asset }),
        amount,
        expiredTime: new Date(until).toISOString(),
        returnUrl: `${merchantOrigin}${processingPath(added)}`,
        memo,
        merchantOrigin,
      };
    },
    /** Shows the order's code anew. Resolves to the link in it. */
    newCode(order: z.input<typeof codeOrder>) {
      const { id, seconds: life } = codeOrder.parse(order);
      orders.renew(orderNamed({ id }), life);
      return { link: linkTo(orderNamed({ id })) };
    },
    /** Members that the order's later answers have whatever is true; `{}` takes them back. */
    change(order: z.input<typeof changeOrder>) {
      const { id, members } = changeOrder.parse(order);
      orders.change(orderNamed({ id }).id, { changes: members });
    },
    /** How the checkout page behaves from its next load on; `{}` makes it well-behaved again. */
    shop: shop.behave,
    expire: (order: z.input<typeof idOrder>) => orders.expire(orderNamed(idOrder.parse(order))),
    /** Answers the next call of a wallet in place of the order. */
    answerNext: (order: z.input<typeof answerOrder>) => plan.set(answerOrder.parse(order)),
    /** How far an order is, what wallets have told of it, and what the ledger has. */
    look(order: z.input<typeof idOrder>) {
      const found = orderNamed(idOrder.parse(order));
      return {
        ...orders.standingOf(found),
        notices: found.notices,
        payments: orders.paymentsOf(found).map(({ txid, height }) => ({ txid, height })),
      };
    },
  };
}
