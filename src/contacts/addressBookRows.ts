import type { NetworkMode } from "@/base/config/networkModes";
import {
  contactsIn,
  searchContacts,
  type AddressBookBucket,
  type AddressBookContact,
} from "./addressBook";
import { ADDRESS_BOOK_CHAINS, type AddressBookChain, type AddressBookChainType } from "./chains";

export type AddressBookRow =
  | { kind: "chain"; chain: AddressBookChain; count: number; isExpanded: boolean }
  | { kind: "contact"; chain: AddressBookChain; contact: AddressBookContact; isLast: boolean }
  | { kind: "empty"; chain: AddressBookChain };

/** The chains that the user has expanded or collapsed. */
export type Expansion = Partial<Record<AddressBookChainType, boolean>>;

/**
 * The address book as one list: each chain, followed by its contacts if it's expanded. Chains with contacts are
 * expanded unless the user collapsed them. A search expands every chain with matches. Undefined if it finds nothing.
 */
export function addressBookRows(
  books: readonly AddressBookBucket[],
  networkMode: NetworkMode,
  search: string,
  expansion: Expansion,
): AddressBookRow[] | undefined {
  const isSearched = search.trim() !== "";
  const rows = ADDRESS_BOOK_CHAINS.flatMap((chain): AddressBookRow[] => {
    const contacts = searchContacts(contactsIn(books, chain.chainType, networkMode), search);
    const count = contacts.length;
    const chosen = isSearched ? undefined : expansion[chain.chainType];
    const isExpanded = chosen ?? count > 0;
    const header = { kind: "chain", chain, count, isExpanded } as const;
    if (!isExpanded) return [header];
    if (count === 0) return [header, { kind: "empty", chain }];
    return [
      header,
      ...contacts.map((contact, index) => {
        const isLast = index === count - 1;
        return { kind: "contact", chain, contact, isLast } as const;
      }),
    ];
  });
  const hasFound = !isSearched || rows.some(({ kind }) => kind === "contact");
  return hasFound ? rows : undefined;
}
