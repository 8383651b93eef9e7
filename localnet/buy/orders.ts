// The buy service's orders: how they're stored, and how the service reports them.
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
  /** The order number that users see. */
  checkoutId: string;
  network: Network;
  /** The detector root key of the account that placed the order, or its address if a test generated the order. */
  owner: string;
  coin: CoinName;
  /** The code of the tier it was bought under. */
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
  /** The hash of the delivery transaction. */
  hash?: string;
  /** The VEXA that comes with the purchase. */
  bonus?: { to: string; amount: string; hash?: string };
  /** Until this time (in ms), the service sees no payments. */
  blindUntil?: number;
  /** Whether the order keeps its status forever. */
  isHeld?: boolean;
};

/** The addresses that belong to this detector root key. */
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
    /** Adds them all in one step, since a generated history can have thousands. */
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
