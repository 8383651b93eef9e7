// The stores that prevent a payment from being made twice after its response was lost. They identify the payer by short
// address. When an account gets a new address, their entries must be copied to it, or the account would no longer
// recognize its own payments.
import type { ByName } from "@/base/collections/entriesByName";
import { fetchDependency } from "@/base/dependencies/dependencies";
import type { Persistence } from "@/base/storage/persistedStore";
import { accountNetworkMode } from "./account";
import { useUserStore } from "./useUserStore";

type AddressChange = {
  networkMode: string;
  from: string;
  to: string;
  /**
   * True if another record of the same account already has the new address. Entries under that address are then newer
   * and must be kept.
   */
  isTaken: boolean;
};

export type PaymentStore = {
  persist: Persistence;
  /** Copies the entries of the old address to the new one. */
  copy: (change: AddressChange) => void;
};

declare module "@/base/dependencies/dependencies" {
  interface Dependencies {
    paymentStores: readonly PaymentStore[];
  }
}

const LOAD_TIMEOUT_MS = 10_000;

/**
 * Resolves once everything has been saved on the device, and rejects if that fails. The old entries stay, so that an
 * interrupted upgrade loses nothing.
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
      // A damaged store blocks all of its payments anyway, whatever the payer's address.
      if (persist.status() === "damaged") return;
      if (hasLoaded) copy({ ...change, isTaken });
      await persist.flush();
    }),
  );
}

/**
 * For stores whose keys start with the network and the address. Overwrites what an interrupted upgrade left under the
 * new address, unless `isTaken`.
 */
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
