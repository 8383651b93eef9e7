import type { State } from "../state";

type Progress = {
  id: string;
  status: string;
  /** In ms. */
  updatedAt: number;
  statusAt: Partial<Record<string, number>>;
};

export type OrderStore<Order> = {
  /** Oldest first. */
  all(): Order[];
  find(id: string): Order | undefined;
  add(order: Order): void;
  /** Notes when the order came to a new status. */
  change(id: string, part: Partial<Order>): void;
};

/** The orders of one relay, under the name by which they are kept. */
export function createOrderStore<Order extends Progress>(
  keep: State["keep"],
  name: string,
): OrderStore<Order> {
  const book = keep<Record<string, Order>>(name, () => ({}));
  const find = (id: string): Order | undefined => book.value[id];
  return {
    all: () => Object.values(book.value),
    find,
    add: (order) => book.set({ ...book.value, [order.id]: order }),
    change(id, part) {
      const order = find(id);
      if (!order) return;
      const now = Date.now();
      const isNew = part.status !== undefined && part.status !== order.status;
      const statusAt = isNew ? { ...order.statusAt, [part.status!]: now } : order.statusAt;
      book.set({ ...book.value, [id]: { ...order, ...part, statusAt, updatedAt: now } });
    },
  };
}
