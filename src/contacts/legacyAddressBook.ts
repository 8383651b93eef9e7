// The address book of the first versions, with one list for each main chain account. Its text identifies the accounts
// by their private keys, so no part of it may ever end up in a log or an error.
import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { randomUuid } from "@/base/encoding/randomUuid";
import type { KeyValueStore } from "@/platform/keyValueStore/types";
import { contactsIn, findBucket, withContacts, type AddressBookBucket } from "./addressBook";
import { parseJsonRecord } from "./parseJsonRecord";

export const LEGACY_ADDRESS_BOOK_STORAGE_KEY = "address-book-storage";

type Owner = { name: string; networkMode?: string; privateKey?: string };
type Entry = { nickname?: unknown; address?: unknown };
type Book = { user?: unknown; accountName?: unknown; addressBooked?: unknown };

function booksIn(text: string): Book[] {
  const { addresss } = Object(parseJsonRecord(text)?.state) as { addresss?: unknown };
  return Array.isArray(addresss) ? addresss.map((book) => Object(book) as Book) : [];
}

const entriesOf = ({ addressBooked }: Book): Entry[] =>
  Array.isArray(addressBooked) ? addressBooked.map((entry) => Object(entry) as Entry) : [];

/**
 * Accounts can share a key, and accounts in different network modes can share a name, so an account that matches both
 * comes first.
 */
function ownerOf({ user, accountName }: Book, accounts: readonly Owner[]): Owner | undefined {
  const withKey = accounts.filter(({ privateKey }) => privateKey && privateKey === user);
  return (
    withKey.find(({ name }) => name === accountName) ??
    withKey[0] ??
    accounts.find(({ name }) => name === accountName)
  );
}

/** A second "Bob" becomes "Bob (2)", and a second "Bob (2)" becomes "Bob (3)". */
function uniqueNickname(nickname: string, taken: readonly { nickname: string }[]): string {
  const isTaken = (name: string) => taken.some((contact) => contact.nickname === name);
  if (!isTaken(nickname)) return nickname;
  const [, base = nickname, count = 1] = /^(.*) \((\d+)\)$/s.exec(nickname) ?? [];
  let next = BigInt(count) + 1n;
  while (isTaken(`${base} (${next})`)) next += 1n;
  return `${base} (${next})`;
}

export function buildLegacyAddressBookBuckets(
  text: string,
  accounts: readonly Owner[],
  createId = randomUuid,
): AddressBookBucket[] {
  let buckets: AddressBookBucket[] = [];
  for (const book of booksIn(text)) {
    const networkMode = ownerOf(book, accounts)?.networkMode ?? DEFAULT_NETWORK_MODE.MAIN_NET;
    const contacts = [...contactsIn(buckets, "KELV", networkMode)];
    for (const { nickname, address } of entriesOf(book)) {
      if (typeof nickname !== "string" || typeof address !== "string") continue;
      if (contacts.find((contact) => contact.nickname === nickname)?.address === address) continue;
      contacts.push({ id: createId(), nickname: uniqueNickname(nickname, contacts), address });
    }
    if (contacts.length > 0) buckets = withContacts(buckets, "KELV", networkMode, contacts);
  }
  return buckets;
}

/** Contacts whose address is already in the current bucket aren't added again. */
export const mergeLegacyAddressBookBuckets = (
  current: readonly AddressBookBucket[],
  older: readonly AddressBookBucket[],
): AddressBookBucket[] =>
  older.reduce<AddressBookBucket[]>(
    (books, bucket) => {
      const { chainType, networkMode, contacts } = bucket;
      const present = findBucket(books, chainType, networkMode);
      if (!present) return [...books, bucket];
      const merged = [...present.contacts];
      for (const contact of contacts) {
        if (merged.some(({ address }) => address === contact.address)) continue;
        merged.push({ ...contact, nickname: uniqueNickname(contact.nickname, merged) });
      }
      return withContacts(books, chainType, networkMode, merged);
    },
    [...current],
  );

type Migration = {
  storage: Pick<KeyValueStore, "getItem">;
  accounts: readonly Owner[];
  getCurrentBooks: () => readonly AddressBookBucket[];
  replaceBooks: (books: AddressBookBucket[]) => void;
};

/** Imports the legacy address book if it has any contacts. Doesn't delete the saved record. */
export async function migrateLegacyAddressBookStorage({
  storage,
  accounts,
  getCurrentBooks,
  replaceBooks,
}: Migration): Promise<"skipped" | "migrated"> {
  const text = await storage.getItem(LEGACY_ADDRESS_BOOK_STORAGE_KEY);
  const older = text ? buildLegacyAddressBookBuckets(text, accounts) : [];
  if (older.length === 0) return "skipped";
  // Read the current books only now, so that contacts saved in the meantime aren't lost.
  replaceBooks(mergeLegacyAddressBookBuckets(getCurrentBooks(), older));
  return "migrated";
}
