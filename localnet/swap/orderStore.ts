/*
 * Keeps a relay's orders in one record by ID. Each write replaces the record and the changed order
 * instead of modifying them, so an order read earlier is a snapshot and must be read again after a
 * change.
 */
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
  /** Also records when the order reached a new status. */
  change(id: string, changes: Partial<Order>): void;
};

/** The orders of one relay, saved under this name. */
export function createOrderStore<Order extends Progress>(
  keep: State["keep"],
  name: string,
): OrderStore<Order> {
  const saved = keep<Record<string, Order>>(name, () => ({}));
  const find = (id: string): Order | undefined => saved.value[id];
  return {
    all: () => Object.values(saved.value),
    find,
    add: (order) => saved.set({ ...saved.value, [order.id]: order }),
    change(id, changes) {
      const order = find(id);
      // An unknown ID is ignored without an error.
      if (!order) return;
      const now = Date.now();
      // Repeating the current status keeps its first time.
      const isNew = changes.status !== undefined && changes.status !== order.status;
      const statusAt = isNew ? { ...order.statusAt, [changes.status!]: now } : order.statusAt;
      // The two times come last so that the given changes can't override them.
      saved.set({ ...saved.value, [id]: { ...order, ...changes, statusAt, updatedAt: now } });
    },
  };
}
