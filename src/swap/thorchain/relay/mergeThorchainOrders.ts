// Merges two copies of an order. The relay's newer copy wins, but transaction hashes missing from it are filled in from
// the older one, since this device knows about its own payment before the relay does.
import type { ThorchainLeg, ThorchainLegs, ThorchainOrder } from "./thorchainOrder";

/** Adds only the hashes that `incoming` lacks, so that an unchanged response stays equal to the previous one. */
const withHashes = <Leg extends object, Name extends keyof Leg>(
  incoming: Leg,
  cached: Leg,
  names: readonly Name[],
): Leg => {
  const lost = names.filter((name) => !incoming[name] && cached[name]);
  return { ...incoming, ...Object.fromEntries(lost.map((name) => [name, cached[name]])) };
};

const LEG_HASHES = ["deposit_tx_hash", "out_tx_hash", "refund_tx_hash"] as const;

function mergeAttempts(
  cached: readonly ThorchainLeg[] = [],
  incoming: readonly ThorchainLeg[] = [],
): ThorchainLeg[] {
  if (incoming.length === 0) return [...cached];
  return incoming.map((leg, index) => {
    const before = cached.find(({ id }) => id !== undefined && id === leg.id) ?? cached[index];
    return before ? withHashes(leg, before, LEG_HASHES) : leg;
  });
}

export function mergeThorchainOrder(
  cached: ThorchainOrder | undefined,
  incoming: ThorchainOrder,
): ThorchainOrder {
  if (!cached?.legs) return incoming;
  const { legs } = incoming;
  const merged: ThorchainLegs = { ...cached.legs, ...legs };
  merged.thorchain = mergeAttempts(cached.legs.thorchain, legs?.thorchain);
  if (cached.legs.nvt) {
    merged.nvt = legs?.nvt
      ? withHashes(legs.nvt, cached.legs.nvt, ["source_tx_hash", "target_tx_hash"])
      : cached.legs.nvt;
  }
  return { ...incoming, legs: merged };
}

/** Cached orders keep their positions. */
export function mergeThorchainOrderLists(
  remote: readonly ThorchainOrder[] | undefined,
  cached: readonly ThorchainOrder[],
): ThorchainOrder[] {
  const byId = new Map(cached.map((order) => [order.id, order]));
  for (const order of remote ?? []) {
    byId.set(order.id, mergeThorchainOrder(byId.get(order.id), order));
  }
  return [...byId.values()];
}
