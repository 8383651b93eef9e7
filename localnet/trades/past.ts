// Creates past trades for an account: orders of every kind in each status, spread over several days. Completed orders
// are really paid out, so that explorers find the payouts. The orders don't progress any further.
import { randomBytes, randomUUID } from "node:crypto";
import { STATUSES as BUY_STATUSES, type BuyOrder } from "../buy/orders";
import { ownerAt } from "../mainChain/schemas";
import type { Network } from "../mainOrTest";
import { payCoin } from "../payouts";
import type { ServiceContext } from "../service";
import { makeOrder as makeSwap } from "../swap/creation";
import type { Airdrop } from "../swap/airdrops";
import {
  type Order as Swap,
  STATUSES as SWAP_STATUSES,
  stablecoin,
  userToken,
} from "../swap/orders";
import { hotWalletOf } from "../swap/hotWallets";
import { DEFAULT_TERMS as SWAP_TERMS, inBaseUnits } from "../swap/terms";
import { type CoinChain, coinChains, vaultOf } from "../thorchain/coins";
import { makeOrder as makeThorchain, requireOffer } from "../thorchain/creation";
import { type Order as Thorchain, STATUSES, type Status } from "../thorchain/orders";
import { DEFAULT_TERMS, type Kind } from "../thorchain/quotes";

/**
 * Whose past orders are made, and the addresses that pay and receive in them.
 */
type Trader = {
  network: Network;
  /** On the main chain. */
  account: string;
  /** The Ethereum wallet, which signs the requests to the relay. */
  owner: string;
  /**
   * Only chains with an address here get orders. The address pays in buys and receives the coins
   * in sells and refunds.
   */
  wallets: Partial<Record<CoinChain, string>>;
};

const DAY = 86_400_000;
const ORDER_MS = 15 * 60_000;
/**
 * The customer's own payment is never sent, so its hash is random. Payouts and refunds carry the
 * hashes of real transactions.
 */
const anyHash = () => randomBytes(32).toString("hex");

/** Newest first, spread evenly. */
const timesOver = (days: number, count: number): number[] =>
  Array.from(
    { length: count },
    (_, index) => Date.now() - (days * DAY * (index + 1)) / (count + 1),
  );

/**
 * The status is reached one minute after creation. If it is the first status itself, both keys are
 * the same and the later time wins, leaving a single entry.
 */
const timesOf = <S extends string>(status: S, first: S, at: number) => ({
  createdAt: at,
  updatedAt: at + 60_000,
  expiresAt: at + ORDER_MS,
  status,
  statusAt: { [first]: at, [status]: at + 60_000 } as Partial<Record<S, number>>,
});

/**
 * Makes an ordinary order with makeSwap, then overrides its dates and status and adds the payments
 * that the status implies. The caller has to store the result.
 */
async function swapWithStatus(
  context: ServiceContext,
  trader: Trader,
  status: Swap["status"],
  at: number,
  isBuy: boolean,
) {
  const { network, account, owner } = trader;
  const token = hotWalletOf(context, { network, chain: "norvane" });
  const pair = { chain: isBuy ? "ethereum" : "bsc", token: "usdt" } as const;
  const coin = hotWalletOf(context, { network, ...pair });
  // The amount is 20 units of whatever the customer pays with, so the decimals come from the
  // stablecoin for a buy and from the token for a sell. With 6 decimals it would be 20000000.
  const made = await makeSwap(
    context,
    network,
    {
      ...pair,
      direction: isBuy ? "buy_nvt" : "sell_nvt",
      amount: String(inBaseUnits("20", (isBuy ? coin : token).decimals)),
      recipient: isBuy ? account : owner,
      from_address: owner,
      user_norvane_address: account,
      nvt_identifier: token.address,
      gas_payment_method: "native",
    },
    SWAP_TERMS,
  );
  // The dates and status must follow the spread of the new order, or its own would win. Holding
  // the order at its current status keeps it from moving on.
  const order: Swap = {
    ...made,
    ...timesOf(status, "pending", at),
    wishes: { heldAt: status },
  };
  // Nothing was paid in these statuses, so there is no source and nothing to pay out or refund.
  if (["pending", "expired", "cancelled"].includes(status)) return order;
  const [paid, got] = isBuy ? [stablecoin, userToken] : [userToken, stablecoin];
  order.source = { hash: anyHash(), from: isBuy ? owner : account, amount: made.amountIn };
  if (status === "completed") {
    const amount = made.amountOut;
    const hash = await hotWalletOf(context, got(made)).pay(made.recipient, [BigInt(amount)]);
    order.payments = [{ amount, hash }];
  }
  // A refund returns the full amount in the coin that was paid, to the address that paid it: the
  // owner's stablecoin for a buy, the account's token for a sell.
  if (status === "refunded") {
    const wallet = hotWalletOf(context, paid(made));
    order.refundHash = await wallet.pay(order.source.from, [BigInt(made.amountIn)]);
  }
  return order;
}

/** A swap whose payment failed before anything was broadcast. */
async function failedSwap(context: ServiceContext, trader: Trader, at: number): Promise<Swap> {
  // Starting from an expired order gives one without a source or payouts, to which only the failed
  // forward is added.
  const order = await swapWithStatus(context, trader, "expired", at, true);
  const forward = { status: "failed", fee: "500000", nonce: "0", deadline: 0 } as const;
  return { ...order, gas: "usdt", forward };
}

/**
 * Statuses that are made for buys alone. One that is neither here nor in the list for both
 * directions becomes a sell, so a new status for buys has to be added here.
 */
const ONLY_BUYS: readonly Status[] = [
  "awaiting_coin_deposit",
  "coin_sent",
  "stablecoin_received",
  "paying_tovi",
  "coin_refunded",
];
/**
 * Orders in these statuses are returned without a payment, an attempt or a payout.
 */
const UNPAID: readonly Status[] = [
  "created",
  "awaiting_coin_deposit",
  "awaiting_tovi_payment",
  "expired",
  "cancelled",
];

async function thorchainWithStatus(
  context: ServiceContext,
  trader: Trader,
  { status, kind, chain, at }: { status: Status; kind: Kind; chain: CoinChain; at: number },
): Promise<Thorchain> {
  const { network, account, owner, wallets } = trader;
  const isBuy = kind === "tovi_buy";
  // Sells are for fifty tokens, and buys pay the coins that such a sell yields.
  const sold = requireOffer(context, DEFAULT_TERMS, { kind: "tovi_sell", chain, amountIn: "5000" });
  // The sell's estimated yield becomes the buy's input, which gives a comparable trade on each
  // chain without a fixed amount per coin.
  const offer = isBuy
    ? requireOffer(context, DEFAULT_TERMS, { kind, chain, amountIn: sold.estimatedOut })
    : sold;
  const wallet = wallets[chain]!;
  const made = await makeThorchain(context, { network, owner, offer, wallet, account });
  const order = { ...made, ...timesOf(status, "created", at), wishes: { heldAt: status } };
  if (UNPAID.includes(status)) return order;
  const vault = vaultOf(context, network, chain);
  const from = isBuy ? wallet : account;
  order.payment = { hash: anyHash(), from, amount: offer.amountIn };
  // A paid order needs one attempt to carry the refund or payout hash. The first existing one is
  // kept, or one with a new ID is made.
  const [attempt = { id: randomUUID() }] = order.attempts;
  order.attempts = [attempt];
  const payToken = (amount: string) =>
    hotWalletOf(context, { network, chain: "norvane" }).pay(account, [BigInt(amount)]);
  // Only buys get this status, so the amount paid is in coins and goes back to the wallet from the
  // vault.
  if (status === "coin_refunded") {
    order.attempts = [{ ...attempt, refundHash: await vault.pay(wallet, BigInt(offer.amountIn)) }];
  } else if (status === "tovi_restored" || (status === "completed" && isBuy)) {
    // Tokens go to the account in two cases: a completed buy delivers the estimated yield, and a
    // restored sell returns what was paid in. Other paid statuses have no payout yet.
    order.tokenHash = await payToken(isBuy ? offer.estimatedOut : offer.amountIn);
  } else if (status === "completed") {
    order.attempts = [{ ...attempt, outHash: await vault.pay(wallet, BigInt(offer.estimatedOut)) }];
  }
  return order;
}

async function purchaseWithStatus(
  context: ServiceContext,
  { network, account }: Trader,
  status: BuyOrder["status"],
  at: number,
): Promise<Omit<BuyOrder, "id">> {
  // 160 tokens at 0.125 USDT cost 20 USDT, which is the 20000000 asked below, as USDT has 6
  // decimals on Ethereum. Change the amount, price and asked sum together.
  const amount = inBaseUnits("160", 7);
  const isPaid = !["pending_payment", "expired"].includes(status);
  const asked = "20000000";
  const isDelivered = status === "completed";
  const to = { network, chain: "norvane" } as const;
  // The tokens are sent while this object is built, and only for a completed order. Otherwise the
  // spread of false adds no hash. The validity is in seconds, so 15 minutes become 900.
  return {
    checkoutId: randomUUID(),
    network,
    owner: ownerAt(context.mainChain(network), account),
    coin: "KELV",
    code: "AS1",
    currency: "usdt-ethereum",
    price: "0.125 USDT",
    asked,
    arrived: isPaid ? asked : "0",
    payTo: hotWalletOf(context, { network, chain: "ethereum", token: "usdt" }).newAddress(),
    amount: String(amount),
    recipient: account,
    createdAt: at,
    validity: ORDER_MS / 1000,
    status,
    isHeld: true,
    ...(isDelivered && { hash: await payCoin(context, to, account, amount) }),
  };
}

async function rewardFor(
  context: ServiceContext,
  { network, account }: Trader,
  swap: Swap,
  status: Airdrop["status"],
): Promise<Airdrop> {
  // Follows on from the swap's dates: for a swap created at 12:00 and updated at 12:01, the reward
  // is triggered at 12:02 and, if it succeeds, completed at 12:03.
  const at = swap.updatedAt + 60_000;
  const asset = { network, chain: "norvane" } as const;
  const isPaid = status === "success";
  return {
    id: randomUUID(),
    swapId: swap.id,
    ...asset,
    account: ownerAt(context.mainChain(network), account),
    direction: "buy_tovi",
    asset: "KELV",
    amount: "10",
    to: account,
    status,
    isHeld: true,
    triggeredAt: at,
    ...(isPaid && {
      completedAt: at + 60_000,
      hash: await payCoin(context, asset, account, inBaseUnits("10", 7)),
    }),
  };
}

export async function createPastTrades(
  context: ServiceContext,
  trader: Trader,
  days: number,
): Promise<void> {
  const { swapOrders, thorchainOrders, buyOrders, airdrops } = context;
  const inTurn = async <T, R>(
    list: readonly T[],
    make: (item: T, at: number, index: number) => Promise<R>,
  ) => {
    // Two items over 3 days are dated one and two days ago. The dates are fixed before the first
    // item is made, so slow payouts don't shift them.
    const times = timesOver(days, list.length);
    const made: R[] = [];
    // Each item is finished before the next one starts, so the payouts within a list don't
    // overlap.
    for (const [index, item] of list.entries()) made.push(await make(item, times[index]!, index));
    return made;
  };

  const swaps = await inTurn(SWAP_STATUSES, (status, at, index) =>
    swapWithStatus(context, trader, status, at, index % 2 === 0),
  );
  const rewards = ["success", "failed", "pending"] as const;
  // The reward's status only sets how many swaps are made here. The swaps themselves are all
  // completed buys.
  const rewarded = await inTurn(rewards, (_, at) =>
    swapWithStatus(context, trader, "completed", at, true),
  );
  const [failedAt] = timesOver(days, 1);
  // The failed swap is made before the loop begins, so if making any of the swaps throws, none is
  // stored.
  for (const order of [...swaps, ...rewarded, await failedSwap(context, trader, failedAt!)]) {
    swapOrders.add(order);
  }
  // Both lists have the same order, so the index pairs each swap with its reward's status.
  for (const [index, swap] of rewarded.entries()) {
    airdrops.add(await rewardFor(context, trader, swap, rewards[index]!));
  }

  const known = coinChains.filter((chain) => trader.wallets[chain]);
  const both: readonly Status[] = ["created", "swap_pending", "completed", "expired", "cancelled"];
  // One trade per status, and two for those in the list above.
  const trades = STATUSES.flatMap((status) => {
    const kinds: Kind[] = both.includes(status)
      ? ["tovi_buy", "tovi_sell"]
      : [ONLY_BUYS.includes(status) ? "tovi_buy" : "tovi_sell"];
    return kinds.map((kind) => ({ status, kind }));
  });
  // The chains take turns: with two wallets, trades 0, 1 and 2 use the first, the second and the
  // first again.
  const thorchain = await inTurn(trades, (trade, at, index) =>
    thorchainWithStatus(context, trader, { ...trade, at, chain: known[index % known.length]! }),
  );
  for (const order of thorchain) thorchainOrders.add(order);

  buyOrders.add(
    ...(await inTurn(BUY_STATUSES, (status, at) =>
      purchaseWithStatus(context, trader, status, at),
    )),
  );
}
