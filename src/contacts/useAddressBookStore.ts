/*
 * Holds the user's contacts in books separated by chain and network, and persists them. Actions
 * that write first check the current contacts and return the outcome, and they change the state
 * only when nothing stands in the way. Saved data passes through `migrateAddressBook` and
 * `restoreAddressBook` on its way in. The hooks at the end subscribe components to a contact, a
 * chain's list or a nickname.
 */
import type { NetworkMode } from "@/base/config/networkModes";
import { randomUuid } from "@/base/encoding/randomUuid";
import { createPersistedStore } from "@/base/storage/persistedStore";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import {
  contactsIn,
  isNicknameTaken,
  rejectionOf,
  withContacts,
  type AddressBookContact,
  type NewContact,
} from "./addressBook";
import { areAddressesEqual } from "./addressRules";
import type { AddressBookChainType } from "./chains";
import { migrateAddressBook, restoreAddressBook, type SavedAddressBook } from "./storedAddressBook";

/**
 * When raising this, extend `migrateAddressBook` too: it returns data of version 2 or later as it
 * is.
 */
export const ADDRESS_BOOK_SCHEMA_VERSION = 2;

/**
 * Either `savedChains` is filled or the other two lists say what prevented it, never both.
 */
type SavedToChains = {
  savedChains: AddressBookChainType[];
  duplicateChains: AddressBookChainType[];
  fullChains: AddressBookChainType[];
};

/** The return values report the outcome. Screens decide what to tell the user. */
type AddressBookActions = {
  saveContact: (
    contact: NewContact,
    chainType: AddressBookChainType,
    networkMode: NetworkMode,
  ) => "saved" | "duplicate" | "full";
  /** Saves the contact on all of the chains or on none. */
  saveContactToChains: (
    contact: NewContact,
    chainTypes: readonly AddressBookChainType[],
    networkMode: NetworkMode,
  ) => SavedToChains;
  /**
   * `changes` is the whole new contact apart from its id. A note left out of it is removed.
   */
  updateContact: (
    id: string,
    changes: NewContact,
    chainType: AddressBookChainType,
    networkMode: NetworkMode,
  ) => "updated" | "duplicate" | "not-found";
  deleteContact: (
    id: string,
    chainType: AddressBookChainType,
    networkMode: NetworkMode,
  ) => "deleted" | "not-found";
  /**
   * `ignoredId` excludes one contact from the check, for a contact that is being edited.
   */
  checkNicknameExists: (
    nickname: string,
    chainType: AddressBookChainType,
    networkMode: NetworkMode,
    ignoredId?: string,
  ) => boolean;
  getContacts: (chainType: AddressBookChainType, networkMode: NetworkMode) => AddressBookContact[];
};

export const useAddressBookStore = createPersistedStore<
  SavedAddressBook & AddressBookActions,
  SavedAddressBook
>(
  {
    name: "new-address-book-storage",
    version: ADDRESS_BOOK_SCHEMA_VERSION,
    // Only data is saved. The actions are functions and are created again with the store.
    saved: ({ books, legacyMigrationCompleted }) => ({ books, legacyMigrationCompleted }),
    migrate: migrateAddressBook,
    restore: restoreAddressBook,
  },
  (set, get) => {
    // Reads `get()` on every call, so the checks see the latest books.
    const contactsOf: AddressBookActions["getContacts"] = (chainType, networkMode) =>
      contactsIn(get().books, chainType, networkMode);
    return {
      books: [],
      legacyMigrationCompleted: false,

      saveContact: (contact, chainType, networkMode) => {
        const { duplicateChains, fullChains } = get().saveContactToChains(
          contact,
          [chainType],
          networkMode,
        );
        // With one chain, at most one of the lists has an entry, so the order of these checks
        // doesn't matter.
        if (duplicateChains.length > 0) return "duplicate";
        return fullChains.length > 0 ? "full" : "saved";
      },

      saveContactToChains: (contact, chainTypes, networkMode) => {
        // The checks below run before anything is added, so a repeated chain would pass them twice
        // and get the contact twice. ["ETH", "VEXA", "ETH"] becomes ["ETH", "VEXA"].
        const chains = [...new Set(chainTypes)];
        const rejectedFor = (reason: "duplicate" | "full") =>
          chains.filter(
            (chain) => rejectionOf(contactsOf(chain, networkMode), contact.nickname) === reason,
          );
        const duplicateChains = rejectedFor("duplicate");
        const fullChains = rejectedFor("full");
        // One rejected chain stops the whole save. If VEXA is full and ETH has room, ETH isn't
        // changed either.
        if (duplicateChains.length + fullChains.length > 0) {
          return { savedChains: [], duplicateChains, fullChains };
        }
        // Each step starts from the books the previous one returned, so a single `set` adds the
        // contact everywhere. Every copy goes to the end of its list with an id of its own, and is
        // edited or deleted separately from then on.
        set(({ books }) => ({
          books: chains.reduce(
            (all, chain) =>
              withContacts(all, chain, networkMode, [
                ...contactsIn(all, chain, networkMode),
                { ...contact, id: randomUuid() },
              ]),
            books,
          ),
        }));
        return { savedChains: chains, duplicateChains, fullChains };
      },

      updateContact: (id, changes, chainType, networkMode) => {
        const contacts = contactsOf(chainType, networkMode);
        if (!contacts.some((contact) => contact.id === id)) return "not-found";
        // Without `id`, saving a contact under its present nickname would be a "duplicate".
        if (isNicknameTaken(contacts, changes.nickname, id)) return "duplicate";
        // Mapping keeps the contact's position, and `id` comes after the spread so that `changes`
        // can't replace it.
        const changed = contacts.map((contact) =>
          contact.id === id ? { ...changes, id } : contact,
        );
        set(({ books }) => ({ books: withContacts(books, chainType, networkMode, changed) }));
        return "updated";
      },

      deleteContact: (id, chainType, networkMode) => {
        const contacts = contactsOf(chainType, networkMode);
        const others = contacts.filter((contact) => contact.id !== id);
        // Equal lengths mean that no contact had this id, so nothing is written.
        if (others.length === contacts.length) return "not-found";
        set(({ books }) => ({ books: withContacts(books, chainType, networkMode, others) }));
        return "deleted";
      },

      checkNicknameExists: (nickname, chainType, networkMode, ignoredId) =>
        isNicknameTaken(contactsOf(chainType, networkMode), nickname, ignoredId),

      getContacts: contactsOf,
    };
  },
);

type Place = { contactId: string; chainType: AddressBookChainType; networkMode: NetworkMode };

/** Undefined once the contact has been deleted. */
export const useContact = ({ contactId, chainType, networkMode }: Place) =>
  useAddressBookStore(({ books }) =>
    contactsIn(books, chainType, networkMode).find(({ id }) => id === contactId),
  );

/** In the order they were added. */
export function useContactsForChain(chainType: AddressBookChainType): AddressBookContact[] {
  // The network comes from the current account, so the same chain can give another list after an
  // account switch. `useNicknameOf` depends on this too, whereas `useContact` is told the network.
  const networkMode = useCurrentAccountNetworkMode();
  return useAddressBookStore(({ books }) => contactsIn(books, chainType, networkMode));
}

/** The user's nickname for an address, if it's in the address book. */
export const useNicknameOf = (
  address: string,
  chainType: AddressBookChainType,
): string | undefined =>
  useContactsForChain(chainType).find((contact) =>
    areAddressesEqual(contact.address, address, chainType),
  )?.nickname;
