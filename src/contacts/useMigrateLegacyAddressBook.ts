import { useEffect } from "react";
import { storage } from "@/base/storage/storage";
import { useUserStore } from "@/user/accounts/useUserStore";
import {
  LEGACY_ADDRESS_BOOK_STORAGE_KEY,
  migrateLegacyAddressBookStorage,
} from "./legacyAddressBook";
import { useAddressBookStore } from "./useAddressBookStore";

/** The legacy address book contains unencrypted private keys, so it's deleted as soon as its contacts are saved. */
async function forgetLegacyBook(): Promise<void> {
  await useAddressBookStore.persist.flush();
  await storage.removeItem(LEGACY_ADDRESS_BOOK_STORAGE_KEY);
}

async function migrate(isWanted: () => boolean): Promise<void> {
  await Promise.all([useUserStore.persist.whenLoaded(), useAddressBookStore.persist.whenLoaded()]);
  if (!isWanted()) return;
  if (useAddressBookStore.getState().legacyMigrationCompleted) return forgetLegacyBook();

  // Only the accounts can tell which networks the contacts belong to.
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
 * Imports the contacts of the first versions once there's an account. Mount this only once the vault is ready, since it
 * provides the keys by which the legacy address book identifies the accounts. If it fails, it's retried when the
 * accounts change.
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
