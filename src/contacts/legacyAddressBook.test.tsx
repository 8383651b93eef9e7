/*
 * Runs the migration hook against the real stores and storage, and checks which contacts arrive
 * and that the old record disappears. The tests share this state, so each starts from empty stores
 * and a freshly written record. The migration runs in the background, which is why the tests wait
 * for the record to go before they look at the books.
 */
import { act, renderHook, waitFor } from "@testing-library/react";
import { storage } from "@/base/storage/storage";
import type { UserAccount } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import type { AddressBookBucket } from "./addressBook";
import { LEGACY_ADDRESS_BOOK_STORAGE_KEY } from "./legacyAddressBook";
import { useAddressBookStore } from "./useAddressBookStore";
import { useMigrateLegacyAddressBook } from "./useMigrateLegacyAddressBook";

const account = (name: string, networkMode: string, privateKey?: string) =>
  ({ name, networkMode, privateKey }) as UserAccount;

/**
 * `nickname` is unknown so that the record can hold a broken entry, such as the number 7, which
 * the import skips.
 */
const person = (nickname: unknown, address: string) => ({ nickname, address });

/** The first versions identified accounts by their private keys. */
const OLDER = JSON.stringify({
  state: {
    addresss: [
      { user: "key-1", accountName: "Ada", addressBooked: [person("Bob", "b1"), person(7, "x")] },
      { user: "key-1", addressBooked: [person("Bob", "b2"), person("Bob", "b1")] },
      { user: "key-2", addressBooked: [person("Bob (2)", "b3"), person("Cy", "known")] },
      { user: "gone", addressBooked: [person("Dee", "d")] },
      null,
    ],
  },
});

/**
 * Keyed by network mode alone, which is enough because all buckets here are on the main chain.
 */
const contactsBy = (books: AddressBookBucket[]) =>
  Object.fromEntries(
    books.map(({ networkMode, contacts }) => [
      networkMode,
      contacts.map(({ nickname, address }) => `${nickname}: ${address}`),
    ]),
  );
const isRecordThere = async () => (await storage.getItem(LEGACY_ADDRESS_BOOK_STORAGE_KEY)) !== null;

beforeEach(async () => {
  // Loading has to finish first, or saved data could arrive later and replace the state set below.
  await Promise.all([useUserStore.persist.whenLoaded(), useAddressBookStore.persist.whenLoaded()]);
  useUserStore.setState({ accounts: [] });
  useAddressBookStore.setState({ books: [], legacyMigrationCompleted: false });
  await storage.setItem(LEGACY_ADDRESS_BOOK_STORAGE_KEY, OLDER);
});

test("legacy contacts are added to their accounts' networks, and the record with the private keys is deleted", async () => {
  const known = { id: "1", nickname: "Bob (2)", address: "known" };
  useAddressBookStore.setState({
    books: [{ chainType: "KELV", networkMode: "Home", contacts: [known] }],
  });
  renderHook(() => useMigrateLegacyAddressBook());
  // Without an account, there's no way to tell which networks the contacts belong to.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(useAddressBookStore.getState().legacyMigrationCompleted).toBe(false);
  expect(await isRecordThere()).toBe(true);

  // The hook is still mounted, so the new accounts alone must start the migration.
  act(() =>
    useUserStore.setState({
      accounts: [account("Ada", "TEST_NET_2", "key-1"), account("Bo", "Home", "key-2")],
    }),
  );
  await waitFor(async () => expect(await isRecordThere()).toBe(false));
  const { books, legacyMigrationCompleted } = useAddressBookStore.getState();
  expect(legacyMigrationCompleted).toBe(true);
  // Both "key-1" books go to Ada's network: the second Bob has another address and becomes "Bob
  // (2)", and the repeated b1 is skipped. In Home, "Bob (2)" is taken, so b3 becomes "Bob (3)",
  // and Cy is dropped because the address "known" is already there. No account matches "gone", so
  // Dee goes to the mainnet.
  expect(contactsBy(books)).toEqual({
    Home: ["Bob (2): known", "Bob (3): b3"],
    TEST_NET_2: ["Bob: b1", "Bob (2): b2"],
    MAIN_NET: ["Dee: d"],
  });
});

// There are no accounts here, so this also shows that deletion doesn't wait for one once the
// migration is marked as completed.
test("a leftover legacy record is deleted without being imported again", async () => {
  useAddressBookStore.setState({ legacyMigrationCompleted: true });
  renderHook(() => useMigrateLegacyAddressBook());
  await waitFor(async () => expect(await isRecordThere()).toBe(false));
  expect(useAddressBookStore.getState().books).toEqual([]);
});

test("an unreadable legacy record counts as empty and is deleted", async () => {
  // A lone brace isn't valid JSON. The account is needed because the migration doesn't start
  // without one.
  await storage.setItem(LEGACY_ADDRESS_BOOK_STORAGE_KEY, "{");
  useUserStore.setState({ accounts: [account("Ada", "MAIN_NET")] });
  renderHook(() => useMigrateLegacyAddressBook());
  await waitFor(async () => expect(await isRecordThere()).toBe(false));
  expect(useAddressBookStore.getState().books).toEqual([]);
});
