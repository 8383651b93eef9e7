// An indexer needs a while until it shows what was just sent, and lists the spent coins until then. A second transfer
// of these coins with a higher fee would take the first one's place: its receiver would never be paid.
import { createBoundedCache } from "./boundedCache";
import { BROADCAST_INDEX_GRACE_MS } from "./outputOutcome";
import { type OtherAssetsUtxo, outpointOf } from "./unspentOutputs";

/** By outpoint. */
const spent = createBoundedCache<true>({ lifetime: BROADCAST_INDEX_GRACE_MS, size: 1000 });
export const forgetJustSpent = spent.clear;

export function rememberSpent(outpoints: readonly string[]): void {
  for (const outpoint of outpoints) spent.set(outpoint, true);
}

/** Coins that were just spent wait for a confirmation, as their change does. */
export const withJustSpent = (utxos: readonly OtherAssetsUtxo[]): OtherAssetsUtxo[] =>
  utxos.map((utxo) => (spent.get(outpointOf(utxo)) ? { ...utxo, confirmed: false } : utxo));
