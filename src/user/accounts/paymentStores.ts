// The books that keep a payment from being made twice when its answer was lost, and know the payer by his short address.
// An account that gets another address takes them along: else it would not know its own payments any more.
import type { ByName } from "@/base/collections/entriesByName";
import { fetchDependency } from "@/base/dependencies/dependencies";
import type { Persistence } from "@/base/storage/persistedStore";
import { accountNetworkMode } from "./account";
import { useUserStore } from "./useUserStore";

type AddressChange = {
  networkMode: string;
  from: string;
  to: string;
  /** Another record of the same account goes by the new address already, and what stands there is the newer. */
  isTaken: boolean;
};

export type PaymentStore = {
  persist: Persistence;
  /** Repeats under the new address what stands under the former one. */
  copy: (change: AddressChange) => void;
};

declare module "@/base/dependencies/dependencies" {
  interface Dependencies {
    paymentStores: readonly PaymentStore[];
  }
}

const LOAD_TIMEOUT_MS = 10_000;

/**
 * Ends when all of it is on the device, and fails when it can't be. The former entries stay, so that an upgrade that
 * is cut off has lost nothing.
 */
export async function copyPaymentStores(
  change: Pick<AddressChange, "networkMode" | "from" | "to">,
): Promise<void> {
  const { networkMode, to } = change;
  const stores = await fetchDependency("paymentStores");
  const isTaken = useUserStore
    .getState()
    .accounts.some((one) => one.shortAddress === to && accountNetworkMode(one) === networkMode);
  await Promise.all(
    stores.map(async ({ persist, copy }) => {
      const hasLoaded = await persist.whenLoaded(LOAD_TIMEOUT_MS);
      // One that can't be understood stops all of its payments, whatever the payer's address.
      if (persist.status() === "damaged") return;
      if (hasLoaded) copy({ ...change, isTaken });
      await persist.flush();
    }),
  );
}

/** For a book whose keys begin with network and address. What an upgrade that was cut off has left is written over. */
export function copyEntries<T>(
  entries: ByName<T>,
  { from, to, isTaken }: AddressChange,
  prefixOf: (address: string) => string,
): ByName<T> {
  const [oldPrefix, newPrefix] = [prefixOf(from), prefixOf(to)];
  const copies = Object.fromEntries(
    Object.entries(entries)
      .filter(([key]) => key.startsWith(oldPrefix))
      .map(([key, entry]) => [newPrefix + key.slice(oldPrefix.length), entry]),
  );
  return isTaken ? { ...copies, ...entries } : { ...entries, ...copies };
}
