// What the relay checks before it offers a swap through Thorchain, and before it accepts an order for one.
import { randomBytes, randomUUID } from "node:crypto";
import { z } from "zod";
import type { Network } from "../mainOrTest";
import type { ServiceContext } from "../service";
import { reject } from "../swap/creation";
import { hotWalletOf } from "../swap/hotWallets";
import { coinChains, vaultOf } from "./coins";
import { isOpen, newAttempt, type Order } from "./orders";
import { KINDS, type Kind, type Offer, offerFor, type Terms } from "./quotes";

const ORDER_MS = 15 * 60_000;

export const quoteRequestSchema = z.object({
  kind: z.enum(KINDS),
  coin_chain: z.string(),
  /** In base units of what the user pays. */
  amount_in: z.string().regex(/^\d{1,78}$/),
  platform: z.string(),
});

export const creationSchema = z.object({
  kind: z.enum(KINDS),
  quote_id: z.string(),
  client_key: z.uuid(),
  coin_chain: z.string(),
  coin_address: z.string(),
  /**
   * The account that receives the token of a buy. For a sell, `payer_norvane_address` is the account that pays the
   * token.
   */
  user_norvane_address: z.string().optional(),
  payer_norvane_address: z.string().optional(),
  platform: z.string(),
});
type Creation = z.output<typeof creationSchema>;

/** Coins that can't be swapped at the moment, and why. */
export type Halts = Partial<Record<string, string>>;

export function findChain(name: string, halts: Halts) {
  const chain = coinChains.find((one) => one === name);
  if (!chain) return reject("asset_not_configured", `"${name}" is not swapped.`);
  const reason = halts[chain];
  const isCode = reason === "trading_halted" || reason === "asset_disabled";
  if (reason) reject(isCode ? reason : "unavailable", `${name}: ${reason}`, 409);
  return chain;
}

/** Throws the relay's error response if the amount is too small or too large. */
export function requireOffer(
  { prices }: ServiceContext,
  terms: Terms,
  wanted: Pick<Offer, "kind" | "chain" | "amountIn">,
): Offer {
  const offer = offerFor(prices, terms, wanted);
  return typeof offer === "string" ? reject(offer, "The amount can't be swapped.") : offer;
}

const isUnpaid = (order: Order) => isOpen(order) && !order.payment && Date.now() < order.expiresAt;

/** The unpaid order that keeps its owner from creating another one of the same kind for the same coin. */
export const unpaidOrderOf = (
  { thorchainOrders }: ServiceContext,
  network: Network,
  owner: string,
  { kind, chain }: Pick<Offer, "kind" | "chain">,
): Order | undefined =>
  thorchainOrders
    .all()
    .find(
      (order) =>
        order.network === network &&
        order.owner === owner &&
        order.offer.kind === kind &&
        order.offer.chain === chain &&
        isUnpaid(order),
    );

type NewOrder = Pick<
  Order,
  "network" | "owner" | "clientKey" | "quoteId" | "offer" | "wallet" | "account"
>;

/** Throws the relay's error response if an address belongs to another chain. */
export async function makeOrder(context: ServiceContext, wanted: NewOrder): Promise<Order> {
  const { network, offer, wallet, account } = wanted;
  const vault = vaultOf(context, network, offer.chain);
  const token = hotWalletOf(context, { network, chain: "norvane" });
  if (!vault.isAddress(wallet) || !token.isAddress(account)) {
    reject("invalid_address", "An address belongs to another chain.");
  }
  const isBuy = offer.kind === "tovi_buy";
  if (isBuy) await vault.open?.();
  const now = Date.now();
  return {
    ...wanted,
    id: randomUUID(),
    legId: randomUUID(),
    legAddress: isBuy ? `0x${randomBytes(20).toString("hex")}` : token.newAddress(),
    createdAt: now,
    updatedAt: now,
    expiresAt: now + ORDER_MS,
    status: "created",
    statusAt: { created: now },
    attempts: isBuy ? [newAttempt()] : [],
    wishes: {},
  };
}

export const accountIn = (body: Creation, kind: Kind): string =>
  (kind === "tovi_buy" ? body.user_norvane_address : body.payer_norvane_address) ?? "";
