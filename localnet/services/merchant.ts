// A merchant who sells for KELV and TOVI: with a QR code on a page for computers, or on a checkout page that the wallet
// opens itself.
import { z } from "zod";
import { networkSchema } from "../mainOrTest";
import { linkOf, merchantApi } from "../merchant/api";
import { assetOf, codeOf, createMerchantOrderStore, type Order } from "../merchant/orders";
import { merchantPages } from "../merchant/pages";
import { createShopPages, processingPath } from "../merchant/shop";
import { ChainError } from "../mainChain/chainError";
import { type Call, type ServiceContext, Reply } from "../service";

const secondsSchema = z.number().nonnegative().optional();
const newOrderSchema = z.strictObject({
  network: networkSchema,
  currency: z.enum(["KELV", "TOVI"]).default("KELV"),
  amount: z
    .string()
    .regex(/^\d+(\.\d+)?$/)
    .default("1.5"),
  /** How long the quote is valid. */
  seconds: secondsSchema,
});
const idSchema = z.strictObject({ id: z.string() });
const codeSchema = idSchema.extend({ seconds: secondsSchema });
const changeSchema = idSchema.extend({ members: z.record(z.string(), z.unknown()) });
const answerSchema = z.strictObject({
  /** Redirects the request to the same endpoint, which then responds normally. */
  redirect: z.boolean().default(false),
  /** In seconds, or an HTTP date. */
  retryAfter: z.union([z.number(), z.string()]).optional(),
  status: z.int().min(300).max(599).optional(),
  body: z.unknown().optional(),
});

export function merchant(context: ServiceContext) {
  const orders = createMerchantOrderStore(context);
  const plannedAnswer = context.keep<z.output<typeof answerSchema> | null>(
    "merchantAnswer",
    () => null,
  );
  const takePlannedReply = ({ path, query }: Call): Reply | undefined => {
    if (!plannedAnswer.value) return undefined;
    const { redirect, retryAfter, status = redirect ? 307 : 429, body } = plannedAnswer.value;
    plannedAnswer.set(null);
    return new Reply(status, body, {
      ...(redirect && { location: `${path}?${new URLSearchParams([...query, ["moved", "1"]])}` }),
      ...(retryAfter !== undefined && { "retry-after": String(retryAfter) }),
    });
  };
  merchantApi(context, orders, takePlannedReply);
  merchantPages(context, orders);
  const shop = createShopPages(context, orders);

  const findOrder = (order: { id: string }): Order => {
    const found = orders.find(({ id }) => id === order.id);
    if (!found) throw new ChainError("invalid", `There is no order "${order.id}".`);
    return found;
  };
  const linkTo = (order: Order) =>
    linkOf(order, orders.addressOn(order.network), context.outsideOrigin());

  return {
    /** Creates an order that's paid by QR code. Returns its ID and the code's link. */
    order(input: z.input<typeof newOrderSchema> = {}) {
      const added = orders.add({ ...newOrderSchema.parse(input), way: "pcQr" });
      return { id: added.id, link: linkTo(added) };
    },
    /** Creates an order for the checkout page. Returns the payment request that the page would send to the wallet. */
    checkout(input: z.input<typeof newOrderSchema> = {}) {
      const added = orders.add({ ...newOrderSchema.parse(input), way: "checkout" });
      const { id, network, currency, amount, memo } = added;
      const { until } = codeOf(added);
      const merchantOrigin = context.outsideOrigin();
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
    /** Renews the order's QR code. Returns the code's link. */
    newCode(input: z.input<typeof codeSchema>) {
      const { id, seconds: life } = codeSchema.parse(input);
      orders.renew(findOrder({ id }), life);
      return { link: linkTo(findOrder({ id })) };
    },
    /** Overrides fields in later responses about the order. `{}` removes the overrides. */
    change(input: z.input<typeof changeSchema>) {
      const { id, members } = changeSchema.parse(input);
      orders.change(findOrder({ id }).id, { changes: members });
    },
    /** Sets how the miner shop's pages misbehave from their next load on. `{}` makes them behave again. */
    shop: shop.behave,
    expire: (input: z.input<typeof idSchema>) => orders.expire(findOrder(idSchema.parse(input))),
    /** Replaces the response to the wallet's next request. */
    answerNext: (input: z.input<typeof answerSchema>) =>
      plannedAnswer.set(answerSchema.parse(input)),
    /** The order's status, the notices that wallets sent about it, and its payments on the chain. */
    look(input: z.input<typeof idSchema>) {
      const found = findOrder(idSchema.parse(input));
      return {
        ...orders.statusOf(found),
        notices: found.notices,
        payments: orders.paymentsOf(found).map(({ txid, height }) => ({ txid, height })),
      };
    },
  };
}
