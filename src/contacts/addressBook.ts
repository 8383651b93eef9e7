// The contacts of a wallet: one bucket for each chain and network mode. All of it is pure; the store holds it.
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

/** In one bucket. */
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

/** Why a contact can't be added, if it can't. */
export function rejectionOf(
  contacts: readonly AddressBookContact[],
  nickname: string,
): "duplicate" | "full" | undefined {
  if (isNicknameTaken(contacts, nickname)) return "duplicate";
  return contacts.length >= MAXIMUM_ADDRESS_BOOK ? "full" : undefined;
}

/** The books with other contacts in one bucket, which comes into being when it is missing. */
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

/** Those whose name or address holds the searched text. */
export function searchContacts<C extends { nickname: string; address: string }>(
  contacts: readonly C[],
  search: string,
): C[] {
  const query = search.trim().toLowerCase();
  return contacts.filter(({ nickname, address }) =>
    [nickname, address].some((text) => text.toLowerCase().includes(query)),
  );
}
