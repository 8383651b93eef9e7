// How an order progresses: from the user's payment, which must be on its chain, to the payout or the refund.
import type { ServiceContext } from "../service";
import { type Deposit as TokenDeposit, hotWalletOf } from "../swap/hotWallets";
import { rescale } from "../swap/terms";
import { COINS, vaultOf } from "./coins";
import { isBuy, isOpen, memoOf, newAttempt, type Order, type Status } from "./orders";
import type { Deposit } from "./vault";

/** How long late token payments for an expired or canceled order are refunded. */
const WATCHED_MS = 86_400_000;
/** Decimals of Thorchain's amounts, whatever the coin. */
const POOL_DECIMALS = 8;

const ENDED: readonly Status[] = [
  "completed",
  "tovi_restored",
  "stablecoin_delivered",
  "coin_refunded",
];

/** Nothing more happens by itself, but a coin deposit may still be reported. */
export const isClosed = (order: Order): boolean => {
  const { status, updatedAt, payment } = order;
  if (ENDED.includes(status)) return true;
  const isOver = status === "expired" || status === "cancelled";
  return isOver && !payment && (isBuy(order) || Date.now() - updatedAt > WATCHED_MS);
};

const tokenWallet = (context: ServiceContext, { network }: Order) =>
  hotWalletOf(context, { network, chain: "norvane" });
const vaultFor = (context: ServiceContext, { network, offer }: Order) =>
  vaultOf(context, network, offer.chain);

/** The user's payment with this hash, if the coin's chain has it and its memo is this order's. */
export async function findDeposit(
  context: ServiceContext,
  order: Order,
  hash: string,
): Promise<Deposit | undefined> {
  const found = await vaultFor(context, order).find(hash);
  return found?.memo === memoOf(order) ? found : undefined;
}

/** Everything paid for an order, according to the chain, whether reported to the relay or not. */
export async function paymentsFor(context: ServiceContext, order: Order): Promise<TokenDeposit[]> {
  if (!isBuy(order)) return tokenWallet(context, order).depositsTo(order.legAddress);
  const deposits = await vaultFor(context, order).deposits();
  return deposits
    .filter(({ memo }) => memo === memoOf(order))
    .map(({ hash, from, amount }) => ({ hash, from, amount }));
}

const in1e8 = (order: Order, amount: string) =>
  String(rescale(BigInt(amount), COINS[order.offer.chain].decimals, POOL_DECIMALS));

async function refundCoin(context: ServiceContext, order: Order): Promise<Partial<Order>> {
  const { from, amount } = order.payment!;
  const refundHash = await vaultFor(context, order).pay(from, BigInt(amount));
  const [attempt] = order.attempts;
  return {
    status: "coin_refunded",
    attempts: [{ ...attempt!, refundHash, refund: in1e8(order, amount) }],
  };
}

async function payToken(
  context: ServiceContext,
  order: Order,
  status: Status,
): Promise<Partial<Order>> {
  const isBought = isBuy(order);
  const amount = isBought ? order.offer.estimatedOut : order.payment!.amount;
  const to = isBought ? order.account : order.payment!.from;
  const tokenHash = await tokenWallet(context, order).pay(to, [BigInt(amount)]);
  return { status, tokenHash };
}

async function payCoin(context: ServiceContext, order: Order): Promise<Partial<Order>> {
  const { estimatedOut } = order.offer;
  const outHash = await vaultFor(context, order).pay(order.wallet, BigInt(estimatedOut));
  const last = { ...order.attempts.at(-1)!, outHash, out: in1e8(order, estimatedOut) };
  return { status: "completed", attempts: [...order.attempts.slice(0, -1), last] };
}

async function deliverStablecoin(context: ServiceContext, order: Order): Promise<Partial<Order>> {
  const usdc = hotWalletOf(context, { network: order.network, chain: "ethereum", token: "usdc" });
  const amount = rescale(BigInt(order.offer.minimumStable), POOL_DECIMALS, usdc.decimals);
  await usdc.pay(order.owner, [amount]);
  return { status: "stablecoin_delivered" };
}

const afterBuy: Partial<
  Record<Status, (context: ServiceContext, order: Order) => Promise<Partial<Order>>>
> = {
  coin_sent: async (context, order) =>
    order.goesBack ? refundCoin(context, order) : { status: "swap_pending" },
  swap_pending: async (context, order) =>
    order.wishes.end === "coin_refunded"
      ? refundCoin(context, order)
      : { status: "stablecoin_received" },
  stablecoin_received: async () => ({ status: "paying_tovi" }),
  paying_tovi: (context, order) => payToken(context, order, "completed"),
};

const afterSell: typeof afterBuy = {
  tovi_confirmed: async (_, { goesBack }) =>
    goesBack ? { status: "restoring_tovi" } : { status: "depositing", attempts: [newAttempt()] },
  depositing: async () => ({ status: "swap_pending" }),
  swap_pending: (context, order) => {
    const { end = "completed" } = order.wishes;
    const isFine = end === "completed" || order.attempts.length > 1;
    return isFine ? payCoin(context, order) : Promise.resolve({ status: "refund_received" });
  },
  refund_received: async (_, { wishes }) => ({
    status: wishes.end === "retried" ? "retrying" : "paused_choice",
  }),
  retrying: async (_, { attempts }) => ({
    status: "depositing",
    attempts: [...attempts, newAttempt()],
  }),
  paused_choice: async (_, { wishes }) => ({
    status: wishes.end === "stablecoin_delivered" ? "delivering_stablecoin" : "restoring_tovi",
  }),
  restoring_tovi: (context, order) => payToken(context, order, "tovi_restored"),
  delivering_stablecoin: deliverStablecoin,
};

/** Checks whether the order has been paid or has expired. */
async function checkPayment(context: ServiceContext, order: Order): Promise<Partial<Order>> {
  const { payment, offer, status } = order;
  if (isBuy(order)) {
    if (payment) {
      const deposit = await findDeposit(context, order, payment.hash);
      // The transaction may have been replaced, or may have failed.
      if (!deposit) return { payment: undefined, goesBack: undefined };
      return deposit.isSettled ? { status: "coin_sent" } : {};
    }
  } else {
    const [found] = await tokenWallet(context, order).depositsTo(order.legAddress);
    if (found) {
      const goesBack = !isOpen(order) || found.amount !== offer.amountIn;
      return { status: "tovi_confirmed", payment: found, goesBack };
    }
  }
  if (!isOpen(order)) return {};
  if (Date.now() >= order.expiresAt) return { status: "expired" };
  if (status !== "created") return {};
  return { status: isBuy(order) ? "awaiting_coin_deposit" : "awaiting_tovi_payment" };
}

/** Takes the order one step further. */
export async function advanceOrder(context: ServiceContext, id: string): Promise<void> {
  const order = context.thorchainOrders.find(id);
  if (!order || order.status === order.wishes.heldAt) return;
  const next = (isBuy(order) ? afterBuy : afterSell)[order.status] ?? checkPayment;
  const change = await next(context, order);
  // If the status has changed in the meantime, say because the user canceled, the next step deals with that.
  const isAsItWas = context.thorchainOrders.find(id)?.status === order.status;
  if (isAsItWas && Object.keys(change).length > 0) context.thorchainOrders.change(id, change);
}
