// Migrates what earlier versions of the store saved, and keeps what's valid.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { randomUuid } from "@/base/encoding/randomUuid";
import type { AddressBookBucket, AddressBookContact } from "./addressBook";
import { isAddressBookChainType } from "./chains";

export type SavedAddressBook = {
  books: AddressBookBucket[];
  /** The legacy address book has been imported, or was empty. */
  legacyMigrationCompleted: boolean;
};

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

const recordsIn = (value: unknown) => listOf(value).map(fieldsOf);

export function migrateAddressBook(saved: unknown, version: number): unknown {
  const state = fieldsOf(saved);
  if (version >= 2) return state;
  // Version 1 only knew the main chain.
  const books =
    state.books ??
    recordsIn(state.networkAddressBooks).map(({ networkMode, contacts }) => ({
      chainType: "KELV",
      networkMode,
      contacts: recordsIn(contacts).map(({ nickname, address }) => ({
        id: randomUuid(),
        nickname,
        address,
      })),
    }));
  const legacyMigrationCompleted = recordsIn(books).some(({ chainType }) => chainType === "KELV");
  return { books, legacyMigrationCompleted };
}

const isText = (value: unknown): value is string => typeof value === "string";

/** A contact without a nickname or an address is dropped. Anything else is repaired. */
function parseContact(value: unknown): AddressBookContact[] {
  const { id, nickname, address, note } = Object(value) as Partial<AddressBookContact>;
  if (!isText(nickname) || !isText(address)) return [];
  return [{ id: isText(id) ? id : randomUuid(), nickname, address, ...(isText(note) && { note }) }];
}

/** Damaged contacts and buckets are left out. The others stay. */
export function restoreAddressBook(saved: SavedAddressBook): SavedAddressBook {
  const { books, legacyMigrationCompleted } = Object(saved) as Partial<SavedAddressBook>;
  return {
    books: listOf(books).flatMap((value) => {
      const { chainType, networkMode, contacts } = Object(value) as Partial<AddressBookBucket>;
      if (!isAddressBookChainType(chainType) || !isText(networkMode)) return [];
      return [{ chainType, networkMode, contacts: listOf(contacts).flatMap(parseContact) }];
    }),
    legacyMigrationCompleted: legacyMigrationCompleted === true,
  };
}
