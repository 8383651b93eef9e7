// How an order progresses on its own: the service relies on what the chain shows at the order's address, and delivers
// once everything is paid.
import type { Network } from "../mainOrTest";
import { payCoin } from "../payouts";
import type { ServiceContext } from "../service";
import type { Deposit } from "../swap/hotWallets";
import type { Goods, Tills } from "./currencies";
import { type BuyOrder, expiryOf } from "./orders";

/** How long payments to an expired order are still reported. They buy nothing. */
const WATCHED_MS = 86_400_000;

export const isClosed = (order: BuyOrder): boolean =>
  order.status === "expired"
    ? Date.now() - expiryOf(order) > WATCHED_MS
    : order.status !== "pending_payment" && order.status !== "pending_delivery";

export type Shops = Record<Network, { tills: Tills; goods: Goods }>;

/** Every payment to the order's address that is on the chain. */
export const paymentsOf = (
  shops: Shops,
  { network, currency, payTo }: BuyOrder,
): Promise<Deposit[]> => shops[network].tills.of(currency)!.depositsTo(payTo);

export const sumOf = (payments: readonly Deposit[]): bigint =>
  payments.reduce((sum, { amount }) => sum + BigInt(amount), 0n);

/** `release` puts back what the order took from the stock and the bonus pool. */
export function createOrderStepper(
  context: ServiceContext,
  shops: Shops,
  release: (order: BuyOrder) => void,
) {
  const { buyOrders } = context;
  const revisions = new Map<number, string>();

  /** Reads the chain again only if something has happened there. */
  const arrivedFor = async (order: BuyOrder): Promise<string> => {
    const { id, network, currency, payTo, arrived } = order;
    const revision = shops[network].tills.of(currency)!.revision(payTo);
    if (revisions.get(id) === revision) return arrived;
    const sum = sumOf(await paymentsOf(shops, order));
    revisions.set(id, revision);
    return String(sum);
  };

  async function deliver({ id, network, coin, recipient, amount, bonus }: BuyOrder) {
    if (bonus && !bonus.hash) {
      const hash = await payCoin(
        context,
        { network, chain: "vexa" },
        bonus.to,
        BigInt(bonus.amount),
      );
      buyOrders.change(id, { bonus: { ...bonus, hash } });
      return;
    }
    const hash = await shops[network].goods[coin].pay(recipient, BigInt(amount));
    buyOrders.change(id, { status: "completed", hash });
  }

  async function checkPayment(order: BuyOrder) {
    if (order.blindUntil !== undefined && Date.now() < order.blindUntil) return;
    const arrived = await arrivedFor(order);
    // The order may have ended in the meantime.
    const now = buyOrders.find(order.id);
    if (!now || now.status !== order.status) return;
    const isWaiting = now.status === "pending_payment";
    if (isWaiting && BigInt(arrived) >= BigInt(now.asked)) {
      buyOrders.change(now.id, { arrived, status: "pending_delivery" });
    } else if (isWaiting && Date.now() >= expiryOf(now)) {
      buyOrders.change(now.id, { arrived, status: "expired" });
      release(now);
    } else if (arrived !== now.arrived) {
      buyOrders.change(now.id, { arrived });
    }
  }

  /** Takes an order one step further. Resolves to whether there's more to do. */
  return async (id: number): Promise<boolean> => {
    const order = buyOrders.find(id);
    if (!order) return false;
    await (order.status === "pending_delivery" ? deliver(order) : checkPayment(order));
    const next = buyOrders.find(id);
    return next !== undefined && !isClosed(next);
  };
}
