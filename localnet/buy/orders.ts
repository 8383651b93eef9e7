// The buy service's orders: what is kept of them, and how the service tells of them.
import { addressFor, ownerOf } from "../mainChain/addresses";
import type { Network } from "../mainOrTest";
import type { State as Store } from "../state";
import { type CoinName, providerOf } from "./currencies";

export const STATUSES = [
  "pending_payment",
  "pending_delivery",
  "direct_delivery_claimed",
  "expired",
  "failed",
  "exhausted",
  "completed",
] as const;
type Status = (typeof STATUSES)[number];

export type BuyOrder = {
  id: number;
  /** What users read as its number. */
  checkoutId: string;
  network: Network;
  /** The detector root key of the account that has made it; in a past made up by a test, its address. */
  owner: string;
  coin: CoinName;
  /** Of the tier that it was bought under. */
  code: string;
  currency: string;
  price?: string;
  /** In the currency's smallest units. */
  asked: string;
  arrived: string;
  payTo: string;
  /** In the coin's smallest units. */
  amount: string;
  recipient: string;
  /** In ms. */
  createdAt: number;
  /** In seconds. */
  validity: number;
  status: Status;
  /** Of the delivery. */
  hash?: string;
  /** VEXA that come with it. */
  bonus?: { to: string; amount: string; hash?: string };
  /** The service sees no payment before this time (ms). */
  blindUntil?: number;
};

/** The addresses of whoever has this detector root key. */
export const accountsOf = (network: Network, key: string): string[] =>
  (["pseudonymCT", "fullPrivacy"] as const).map((kind) => ownerOf(network, addressFor(kind, key)));

/** `account` is an address. */
export const isOwnedBy = ({ network, owner }: BuyOrder, account: string): boolean =>
  owner === account || accountsOf(network, owner).includes(account);

export const expiryOf = ({ createdAt, validity }: BuyOrder): number => createdAt + validity * 1000;

export const orderJson = (order: BuyOrder) => ({
  id: order.id,
  checkoutOrderId: order.checkoutId,
  currencyCode: order.code,
  latestStatus: order.status,
  paymentProvider: providerOf(order.currency),
  paymentIntentRecipient: order.payTo,
  paymentIntentCryptoCurrencyId: order.currency,
  paymentIntentCryptoTotalAmount: order.asked,
  paymentIntentCryptoFilledAmount: order.arrived,
  recipient: order.recipient,
  validityInSeconds: order.validity,
  createdAt: new Date(order.createdAt).toISOString(),
  txHash: order.hash,
  totalAmount: order.amount,
  filledAmount: order.hash ? order.amount : "0",
  price: order.price,
});

export type BuyOrderStore = ReturnType<typeof createBuyOrderStore>;

export function createBuyOrderStore(keep: Store["keep"]) {
  const saved = keep<Record<string, BuyOrder>>("buyOrders", () => ({}));
  const find = (id: number): BuyOrder | undefined => saved.value[id];
  const nextId = () => Math.max(100_000, ...Object.keys(saved.value).map(Number)) + 1;
  return {
    /** Oldest first. */
    all: () => Object.values(saved.value),
    find,
    /** All at once: a past may hold thousands. */
    add(...orders: Omit<BuyOrder, "id">[]): BuyOrder[] {
      const first = nextId();
      const added = orders.map((order, index) => ({ ...order, id: first + index }));
      saved.set({ ...saved.value, ...Object.fromEntries(added.map((order) => [order.id, order])) });
      return added;
    },
    change(id: number, changes: Partial<BuyOrder>) {
      const order = find(id);
      if (order) saved.set({ ...saved.value, [id]: { ...order, ...changes } });
    },
  };
}
