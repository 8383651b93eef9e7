// The wallet's contacts, in one bucket for each chain and network mode. These functions are pure; `useAddressBookStore`
// holds the data.
import type { NetworkMode } from "@/base/config/networkModes";
import type { AddressBookChainType } from "./chains";

export type AddressBookContact = {
  id: string;
  /** Unique within its bucket. */
  nickname: string;
  address: string;
  note?: string;
};

export type NewContact = Omit<AddressBookContact, "id">;

export type AddressBookBucket = {
  chainType: AddressBookChainType;
  networkMode: NetworkMode;
  contacts: AddressBookContact[];
};

/** The maximum number of contacts in a bucket. */
export const MAXIMUM_ADDRESS_BOOK = 100;

type Books = readonly AddressBookBucket[];

const NO_CONTACTS: AddressBookContact[] = [];

export const findBucket = (
  books: Books,
  chainType: AddressBookChainType,
  networkMode: NetworkMode,
): AddressBookBucket | undefined =>
  books.find((bucket) => bucket.chainType === chainType && bucket.networkMode === networkMode);

export const contactsIn = (
  books: Books,
  chainType: AddressBookChainType,
  networkMode: NetworkMode,
): AddressBookContact[] => findBucket(books, chainType, networkMode)?.contacts ?? NO_CONTACTS;

export const isNicknameTaken = (
  contacts: readonly AddressBookContact[],
  nickname: string,
  ignoredId?: string,
): boolean =>
  contacts.some(({ id, ...contact }) => contact.nickname === nickname && id !== ignoredId);

/** Why a contact can't be added; undefined if it can. */
export function rejectionOf(
  contacts: readonly AddressBookContact[],
  nickname: string,
): "duplicate" | "full" | undefined {
  if (isNicknameTaken(contacts, nickname)) return "duplicate";
  return contacts.length >= MAXIMUM_ADDRESS_BOOK ? "full" : undefined;
}

/** Returns the books with the contacts of one bucket replaced. Creates the bucket if it's missing. */
export function withContacts(
  books: Books,
  chainType: AddressBookChainType,
  networkMode: NetworkMode,
  contacts: AddressBookContact[],
): AddressBookBucket[] {
  const bucket = findBucket(books, chainType, networkMode);
  if (!bucket) return [...books, { chainType, networkMode, contacts }];
  return books.map((other) => (other === bucket ? { ...bucket, contacts } : other));
}

/** The contacts whose nickname or address contains the search text. */
export function searchContacts<C extends { nickname: string; address: string }>(
  contacts: readonly C[],
  search: string,
): C[] {
  const query = search.trim().toLowerCase();
  return contacts.filter(({ nickname, address }) =>
    [nickname, address].some((text) => text.toLowerCase().includes(query)),
  );
}
