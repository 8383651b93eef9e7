// What the relay checks before it accepts an order.
import { randomUUID } from "node:crypto";
import { z } from "zod";
import type { Network } from "../mainOrTest";
import { type ServiceContext, Reply } from "../service";
import { newForward } from "./forwards";
import { isSameWallet, type Order } from "./orders";
import { PAIRS, hotWalletOf } from "./hotWallets";
import { inBaseUnits, quote, type Terms } from "./terms";

const ORDER_MS = 15 * 60_000;
/**
 * An identical request counts as a duplicate only within these 10 seconds, and only while the
 * first order is unpaid.
 */
const SAME_ORDER_MS = 10_000;

/**
 * Chain and token stay plain strings here, because makeOrder looks the pair up in PAIRS and
 * answers with the relay's own error code.
 */
export const creationSchema = z.object({
  direction: z.enum(["buy_nvt", "sell_nvt"]),
  /** In base units of what the user pays. */
  amount: z.string().regex(/^\d{1,78}$/),
  recipient: z.string(),
  from_address: z.string(),
  user_norvane_address: z.string(),
  nvt_identifier: z.string(),
  chain: z.string(),
  token: z.string(),
  /** How a buy's deposit pays its network fee. */
  gas_payment_method: z.enum(["native", "gasless_v2", "usdt", "usdc"]).default("native"),
});
export type Creation = z.output<typeof creationSchema>;

/**
 * Returning never lets callers use this where a value is expected, for instance after a lookup
 * that may find nothing.
 */
export function reject(code: string, message: string, status = 400, more: object = {}): never {
  throw new Reply(status, { code, message, ...more });
}

/** Whether the same order was created moments ago and is still unpaid. */
export const isDuplicate = (order: Order, network: Network, body: Creation): boolean =>
  order.network === network &&
  order.status === "pending" &&
  Date.now() - order.createdAt < SAME_ORDER_MS &&
  order.direction === body.direction &&
  order.chain === body.chain &&
  order.token === body.token &&
  order.amountIn === body.amount &&
  order.recipient === body.recipient &&
  isSameWallet(order.wallet, body.from_address) &&
  (order.gas ?? "native") === body.gas_payment_method;

/** What the user pays and gets, each in its own base units. */
function amountsOf(terms: Terms, body: Creation, paid: number, got: number) {
  // The limits are in whole tokens of what the user pays, so they need that side's decimals first:
  // with 6 decimals, a limit of 10 becomes 10000000. Both ends are inclusive.
  const [least, most] = [terms.least, terms.most].map((text) => inBaseUnits(text, paid));
  const amount = BigInt(body.amount);
  if (amount < least! || amount > most!) {
    reject("INVALID_AMOUNT", `The amount must lie between ${terms.least} and ${terms.most}.`);
  }
  const { fee, out } = quote(terms, amount, { isBuy: body.direction === "buy_nvt", paid, got });
  // An amount within the limits can still be eaten up by the fee, which would leave a payout of
  // zero or less.
  if (out <= 0n) reject("INVALID_AMOUNT", "Amount must be greater than the current swap fee");
  return { amountIn: body.amount, amountOut: String(out), fee: String(fee) };
}

/** Throws the relay's error response if the order isn't acceptable. */
export async function makeOrder(
  context: ServiceContext,
  network: Network,
  body: Creation,
  terms: Terms,
): Promise<Order> {
  const pair = PAIRS.find(({ chain, token }) => chain === body.chain && token === body.token);
  const tovi = hotWalletOf(context, { network, chain: "norvane" });
  // Everything below needs a known pair, and returning here narrows it to a defined value.
  if (!pair || body.nvt_identifier !== tovi.address) {
    return reject("UNSUPPORTED_ASSET", "This pair can't be swapped.");
  }
  const coin = hotWalletOf(context, { network, ...pair });
  const isBuy = body.direction === "buy_nvt";
  // A buy pays with the coin and gets the main chain's token; a sell is the reverse. The decimals,
  // the recipient check and the deposit address all follow from this assignment.
  const [paid, got] = isBuy ? [coin, tovi] : [tovi, coin];
  if (
    !got.isAddress(body.recipient) ||
    !coin.isAddress(body.from_address) ||
    !tovi.isAddress(body.user_norvane_address)
  ) {
    reject("INVALID_ADDRESS", "An address belongs to another chain.");
  }
  const amounts = amountsOf(terms, body, paid.decimals, got.decimals);
  const gas = body.gas_payment_method;
  const paysInToken = gas === pair.token;
  // For a usdt pair, gas usdt is offered but usdc isn't, and gasless_v2 is refused on TRON. Sells
  // skip this check and store no gas method.
  const isOffered =
    gas === "native" || paysInToken || (gas === "gasless_v2" && pair.chain !== "tron");
  if (isBuy && !isOffered)
    reject("GAS_PAYMENT_METHOD_INVALID", "The network fee can't be paid so.");

  const now = Date.now();
  const order: Order = {
    id: randomUUID(),
    network,
    direction: body.direction,
    ...pair,
    ...amounts,
    nvt: tovi.address,
    deposit: paid.newAddress(),
    recipient: body.recipient,
    account: body.user_norvane_address,
    wallet: body.from_address,
    ...(isBuy && { gas }),
    createdAt: now,
    updatedAt: now,
    expiresAt: now + ORDER_MS,
    status: "pending",
    statusAt: { pending: now },
    wishes: {},
  };
  // Only a buy that pays its fee in the token needs a request that moves its deposit. It's built
  // from the finished order, since it depends on the wallet and the amounts.
  if (!isBuy || !paysInToken) return order;
  return { ...order, forward: await newForward(context, order, terms.gasFee) };
}
