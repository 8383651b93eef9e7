// What the service checks before it accepts an order.
import { randomUUID } from "node:crypto";
import BigNumber from "bignumber.js";
import { z } from "zod";
import type { Network } from "../mainOrTest";
import { Reply } from "../service";
import { inBaseUnits } from "../swap/terms";
import { type Goods, isEvmAddress, type Tills } from "./currencies";
import { findTier, type Rates } from "./offers";
import type { BuyOrder } from "./orders";

/**
 * Checks the shape only; `makeOrder` judges the values. Unknown keys are dropped, not refused.
 * `cryptoPayAmount` is in the currency's smallest units.
 */
export const creationSchema = z.object({
  currencyCode: z.string(),
  cryptoCurrencyId: z.string(),
  cryptoPayAmount: z.string(),
  recipient: z.string(),
  validityInSeconds: z.int().min(1).max(86_400),
  airdropRecipient: z.string().optional(),
});
type Creation = z.output<typeof creationSchema>;

/**
 * Returning `never` lets callers write `?? reject(...)` and go on with a value that can't be
 * undefined.
 */
export function reject(error: string, status = 400, code?: string): never {
  throw new Reply(status, { error, code, error_description: error });
}

type Shop = {
  network: Network;
  tills: Tills;
  goods: Goods;
  rates: Rates;
  /** The KELV left to sell, in its smallest units. */
  stock: bigint;
  /** The VEXA bonus for this much KELV, both in their smallest units. */
  bonusOf(amount: bigint): bigint;
};

/** Throws the error response if the service refuses the order. */
export function makeOrder(shop: Shop, owner: string, body: Creation): Omit<BuyOrder, "id"> {
  // All checks come before the return, where `newAddress` is called, so a refused order uses up no
  // payment address.
  const { network, tills, goods, rates, stock, bonusOf } = shop;
  const offer = findTier(body.currencyCode, rates) ?? reject("Unknown currency code");
  const { coin, tier } = offer;
  // A tier lists only the currencies of its own option. Code "AS1" with "eth-ethereum" finds no
  // range, for example, and is refused below.
  const range = tier.cryptoPayAmountRanges.find(
    ({ paymentCurrencyId }) => paymentCurrencyId === body.cryptoCurrencyId,
  );
  const till = tills.of(body.cryptoCurrencyId);
  if (!range || !till) return reject("The currency is not accepted for this purchase");
  // Must come before `BigInt`, which throws a SyntaxError on text such as "1.5". Zero, signs and
  // leading zeros are refused too.
  if (!/^[1-9]\d{0,77}$/.test(body.cryptoPayAmount)) reject("Invalid crypto pay amount");
  const asked = BigInt(body.cryptoPayAmount);
  // The tier's limits are in whole units, while `asked` is in the smallest ones. Both limits
  // belong to the range.
  const [least, most] = [range.minAmount, range.maxAmount].map((amount) =>
    inBaseUnits(amount, till.decimals),
  );
  if (asked < least! || asked > most!) {
    reject(`Amount out of range. It must lie between ${range.minAmount} and ${range.maxAmount}.`);
  }
  const { decimals, isAddress } = goods[coin];
  if (!isAddress(body.recipient)) reject("Invalid recipient address");
  const paid = new BigNumber(body.cryptoPayAmount).shiftedBy(-till.decimals);
  // Rounds down, so that nobody gets more than they paid for. With 6 decimals, 5000000 is 5 units;
  // at a rate of 20 that buys 100 KELV, or 1000000000 in its smallest units.
  const bought = paid
    .times(tier.amountToOneUnit)
    .shiftedBy(decimals)
    .integerValue(BigNumber.ROUND_DOWN);
  // `toFixed` never uses exponents. `toString` would for large amounts, and `BigInt` can't read
  // those.
  const amount = BigInt(bought.toFixed());
  if (coin === "KELV" && amount > stock) reject("Amount out of range. So much is not in stock.");

  const { airdropRecipient: to } = body;
  if (to !== undefined && !isEvmAddress(to)) reject("Invalid airdrop recipient address");
  // Only KELV comes with a bonus, though the address is checked for every coin. A bonus of "0" is
  // left out of the order, so delivery doesn't try to pay it.
  const bonus = coin === "KELV" && to ? { to, amount: String(bonusOf(amount)) } : undefined;
  // The price of one coin, to six significant digits: a rate of 3 gives 0.333333.
  const price = new BigNumber(1).div(tier.amountToOneUnit).precision(6).toFixed();
  return {
    checkoutId: randomUUID(),
    network,
    owner,
    coin,
    code: body.currencyCode,
    currency: body.cryptoCurrencyId,
    price: `${price} ${till.symbol}`,
    asked: String(asked),
    arrived: "0",
    payTo: till.newAddress(),
    amount: String(amount),
    recipient: body.recipient,
    createdAt: Date.now(),
    validity: body.validityInSeconds,
    status: "pending_payment",
    ...(bonus && bonus.amount !== "0" && { bonus }),
  };
}
