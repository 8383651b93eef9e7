import { useEffect } from "react";
import { storage } from "@/base/storage/storage";
import { useUserStore } from "@/user/accounts/useUserStore";
import {
  LEGACY_ADDRESS_BOOK_STORAGE_KEY,
  migrateLegacyAddressBookStorage,
} from "./legacyAddressBook";
import { useAddressBookStore } from "./useAddressBookStore";

/** The older book holds private keys as they are: it goes as soon as its contacts are safe. */
async function forgetLegacyBook(): Promise<void> {
  await useAddressBookStore.persist.flush();
  await storage.removeItem(LEGACY_ADDRESS_BOOK_STORAGE_KEY);
}

async function migrate(isWanted: () => boolean): Promise<void> {
  await Promise.all([useUserStore.persist.whenLoaded(), useAddressBookStore.persist.whenLoaded()]);
  if (!isWanted()) return;
  if (useAddressBookStore.getState().legacyMigrationCompleted) return forgetLegacyBook();

  // Its contacts belong to networks, which only the accounts can tell.
  const { accounts } = useUserStore.getState();
  if (accounts.length === 0) return;
  const result = await migrateLegacyAddressBookStorage({
    storage,
    accounts,
    getCurrentBooks: () => useAddressBookStore.getState().books,
    replaceBooks: (books) => {
      if (isWanted()) useAddressBookStore.setState({ books, legacyMigrationCompleted: true });
    },
  });
  if (result === "skipped" && isWanted()) {
    useAddressBookStore.setState({ legacyMigrationCompleted: true });
  }
}

/**
 * Takes over the contacts of the first versions once there is an account. Mount it behind the vault, which gives
 * the accounts the keys by which the older book knows them. What failed is tried again when the accounts change.
 */
export function useMigrateLegacyAddressBook(): void {
  const accounts = useUserStore((state) => state.accounts);
  const isCompleted = useAddressBookStore((state) => state.legacyMigrationCompleted);
  useEffect(() => {
    let isWanted = true;
    migrate(() => isWanted).catch((error: unknown) => {
      console.warn("Failed to migrate legacy address book", error);
    });
    return () => {
      isWanted = false;
    };
  }, [accounts, isCompleted]);
}
