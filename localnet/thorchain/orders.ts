// The orders that the relay swaps through Thorchain: how they're stored, and how the relay reports them.
import { randomUUID } from "node:crypto";
import type { Network } from "../mainOrTest";
import type { State as Store } from "../state";
import { createOrderStore, type OrderStore } from "../swap/orderStore";
import { COINS } from "./coins";
import type { Offer } from "./quotes";

export const STATUSES = [
  "created",
  "awaiting_tovi_payment",
  "awaiting_coin_deposit",
  "tovi_confirmed",
  "depositing",
  "coin_sent",
  "swap_pending",
  "stablecoin_received",
  "paying_tovi",
  "refund_received",
  "retrying",
  "paused_choice",
  "restoring_tovi",
  "delivering_stablecoin",
  "completed",
  "tovi_restored",
  "stablecoin_delivered",
  "expired",
  "cancelled",
  "coin_refunded",
] as const;
export type Status = (typeof STATUSES)[number];

/** How a correctly paid order can end. */
export const OUTCOMES = [
  "completed",
  "coin_refunded",
  /** Like "completed", but on the second attempt. */
  "retried",
  "tovi_restored",
  "stablecoin_delivered",
] as const;
type Outcome = (typeof OUTCOMES)[number];

/** What a test has set for an order. */
type Wishes = {
  /** The order stays at this status. */
  heldAt?: Status;
  end?: Outcome;
  /** Fields to override in the relay's responses, by their paths: "terms.amount_in". */
  order?: Record<string, unknown>;
  instruction?: Record<string, unknown>;
};

/** One attempt to swap through Thorchain. Amounts are in hundred-millionths of a coin. */
type Attempt = { id: string; outHash?: string; out?: string; refundHash?: string; refund?: string };

export const newAttempt = (): Attempt => ({ id: randomUUID() });

export type Order = {
  id: string;
  network: Network;
  /** The Ethereum wallet whose key signs the user's requests, in lowercase. */
  owner: string;
  /** Identifies the user's draft, so that a repeated request doesn't create a second order. */
  clientKey?: string;
  quoteId?: string;
  offer: Offer;
  /** The user's wallet on the coin's chain, and their account on the main chain. */
  wallet: string;
  account: string;
  /** ID of the token's leg. Wallets report the payment of a sell under this ID. */
  legId: string;
  /** Where the user pays a sell. In a buy, where the result of the swap arrives. */
  legAddress: string;
  /** In ms, like all times here. */
  createdAt: number;
  updatedAt: number;
  expiresAt: number;
  status: Status;
  statusAt: Partial<Record<Status, number>>;
  /** The user's payment. */
  payment?: { hash: string; from: string; amount: string };
  /** The payment is refunded, since it came late or its amount was wrong. */
  goesBack?: boolean;
  attempts: Attempt[];
  /** The token payment: the payout of a buy, or the refund of a sell. */
  tokenHash?: string;
  wishes: Wishes;
};

export type ThorchainOrderStore = OrderStore<Order>;
export const createThorchainOrderStore = (keep: Store["keep"]): ThorchainOrderStore =>
  createOrderStore(keep, "thorchainOrders");

export const isBuy = ({ offer }: Pick<Order, "offer">) => offer.kind === "tovi_buy";
/** The order can be paid. */
export const isOpen = ({ status }: Pick<Order, "status">) =>
  status === "created" || status.startsWith("awaiting_");

export const memoOf = ({ legAddress, offer }: Order) =>
  `=:ETH.USDC:${legAddress}:${offer.minimumStable}`;

const iso = (time: number) => new Date(time).toISOString();

/** Sets nested fields by their paths, and creates missing parents. */
export function withOverrides<Answer extends object>(
  answer: Answer,
  changes: Record<string, unknown> = {},
): Answer {
  const copy = structuredClone(answer);
  for (const [path, value] of Object.entries(changes)) {
    const names = path.split(".");
    const last = names.pop()!;
    const parent = names.reduce<Record<string, unknown>>(
      (object, name) => (object[name] ??= {}) as Record<string, unknown>,
      copy as Record<string, unknown>,
    );
    parent[last] = value;
  }
  return copy;
}

export function orderJson(order: Order, { token, router }: { token: string; router?: string }) {
  const { offer, payment, status, attempts } = order;
  const { symbol, decimals, asset } = COINS[offer.chain];
  const isBought = isBuy(order);
  const answer = {
    id: order.id,
    kind: offer.kind,
    status,
    status_at: Object.fromEntries(
      Object.entries(order.statusAt).map(([name, time]) => [name, iso(time)]),
    ),
    coin_chain: offer.chain,
    coin: { symbol, chain: offer.chain, decimals },
    coin_address: order.wallet,
    user_norvane_address: order.account,
    user_evm_address: order.owner,
    amount_in: offer.amountIn,
    created_at: iso(order.createdAt),
    expires_at: iso(order.expiresAt),
    remaining_seconds: Math.max(0, Math.floor((order.expiresAt - Date.now()) / 1000)),
    ...(!isBought && { deposit_address: order.legAddress }),
    terms: {
      amount_in: offer.amountIn,
      source_asset: isBought ? asset : token,
      estimated_out: offer.estimatedOut,
      minimum_out: offer.minimumOut,
      minimum_stable_1e8: offer.minimumStable,
      ...(isBought && { router }),
      fee_lines: offer.feeLines,
    },
    legs: {
      nvt: {
        id: order.legId,
        deposit_address: order.legAddress,
        source_tx_hash: isBought ? "" : (payment?.hash ?? ""),
        target_tx_hash: order.tokenHash ?? "",
      },
      thorchain: attempts.map(({ id, outHash, out, refundHash, refund }) => ({
        id,
        deposit_tx_hash: isBought ? (payment?.hash ?? "") : "",
        out_tx_hash: outHash ?? "",
        out_amount_1e8: out ?? "",
        refund_tx_hash: refundHash ?? "",
        refund_amount_1e8: refund ?? "",
      })),
    },
    actual: {
      ...(status === "completed" && { received: offer.estimatedOut }),
      ...(status === "coin_refunded" && { refunded: payment?.amount }),
      ...(status === "tovi_restored" && { restored: payment?.amount }),
    },
  };
  return withOverrides(answer, order.wishes.order);
}
