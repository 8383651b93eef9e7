// An indexer needs a while until it shows what was just sent, and lists the spent coins until then. A second transfer
// of these coins with a higher fee would take the first one's place: its receiver would never be paid. The app may be
// closed meanwhile, so that the coins are noted on the device.
import { count } from "@/base/validation/schemas";
import { type ByName, parseEntries } from "@/base/collections/entriesByName";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { BROADCAST_INDEX_GRACE_MS } from "./utxoOutcome";
import { type OtherAssetsUtxo, outpointOf } from "./unspentOutputs";

const LOAD_TIMEOUT_MS = 5000;

/** For longer, the coins of a transfer that the network has dropped would be locked. */
const isRecent = (at: number) => Math.abs(Date.now() - at) < BROADCAST_INDEX_GRACE_MS;

const recent = (coins: ByName<number>): ByName<number> =>
  Object.fromEntries(Object.entries(coins).filter(([, at]) => isRecent(at)));

/** `coins`: when each was spent, by outpoint. */
type State = { coins: ByName<number> };

const useJustSpentStore = createPersistedStore<State>(
  {
    name: "just-spent-coins",
    version: 1,
    saved: ({ coins }) => ({ coins: recent(coins) }),
    // A look may have found a transfer before the load has ended.
    restore: ({ coins }): State => ({
      coins: { ...parseEntries(coins, count), ...useJustSpentStore.getState().coins },
    }),
  },
  () => ({ coins: {} }),
);

export const forgetJustSpent = (): void => useJustSpentStore.setState({ coins: {} });

/** Ends when they are on the device, or can't be written: the transfer is out, and nothing may stop for that. */
export async function rememberSpent(outpoints: readonly string[] = []): Promise<void> {
  if (outpoints.length === 0) return;
  const now = Date.now();
  useJustSpentStore.setState(({ coins }) => ({
    coins: { ...recent(coins), ...Object.fromEntries(outpoints.map((coin) => [coin, now])) },
  }));
  await useJustSpentStore.persist.flush().catch(() => undefined);
}

/** Coins that were just spent wait for a confirmation, as their change does. */
export async function withJustSpent(utxos: readonly OtherAssetsUtxo[]): Promise<OtherAssetsUtxo[]> {
  if (!(await useJustSpentStore.persist.whenLoaded(LOAD_TIMEOUT_MS))) {
    throw new Error("Nobody can tell which coins were just spent");
  }
  const { coins } = useJustSpentStore.getState();
  return utxos.map((utxo) =>
    isRecent(coins[outpointOf(utxo)] ?? -Infinity) ? { ...utxo, confirmed: false } : utxo,
  );
}
