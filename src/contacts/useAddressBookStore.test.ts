/*
 * Tests the address book store through its public actions, and its loading of saved data. Most
 * tests use the shared store, which is reset before each one. The loading tests call `reopened`,
 * which writes text to storage and then loads a second copy of the store module to read it.
 */
import { storage } from "@/base/storage/storage";
import type { AddressBookContact } from "./addressBook";
import type * as StoreModule from "./useAddressBookStore";
import { useAddressBookStore } from "./useAddressBookStore";

const MAIN = "MAIN_NET";
const book = () => useAddressBookStore.getState();
const names = (chain: "KELV" | "ETH" | "VEXA", mode = MAIN) =>
  book()
    .getContacts(chain, mode)
    .map(({ nickname }) => nickname);
const bob = { nickname: "Bob", address: "a1" };

/**
 * The ids and nicknames follow the index, so `many(100)` holds ids "0" to "99" and nicknames "n0"
 * to "n99".
 */
const many = (count: number): AddressBookContact[] =>
  Array.from({ length: count }, (_, index) => ({
    id: `${index}`,
    nickname: `n${index}`,
    address: "x",
  }));

beforeEach(async () => {
  // The reset has to come after loading, so that loaded data can't replace it.
  await useAddressBookStore.persist.whenLoaded();
  useAddressBookStore.setState(useAddressBookStore.getInitialState());
});

/** Loads the store from saved text. */
async function reopened(text: object) {
  let opened: typeof StoreModule | undefined;
  // Storage must be filled before the module is required, because the new store reads it on
  // loading.
  await storage.setItem("new-address-book-storage", JSON.stringify(text));
  // The isolated registry makes `require` run the module again instead of returning the store
  // imported above.
  jest.isolateModules(() => (opened = require("./useAddressBookStore") as typeof StoreModule));
  await opened!.useAddressBookStore.persist.whenLoaded();
  const { books, legacyMigrationCompleted } = opened!.useAddressBookStore.getState();
  return { books, legacyMigrationCompleted };
}

test("contacts saved by version 1 become contacts on the main chain", async () => {
  const state = await reopened({
    version: 1,
    state: {
      networkAddressBooks: [
        { networkMode: MAIN, contacts: [{ ...bob, isAllowEdit: true }, null] },
        { networkMode: "Home" },
      ],
    },
  });
  // The null entry has no nickname and is dropped, `isAllowEdit` isn't carried over, and a bucket
  // without contacts gets an empty list. The flag is true because a KELV book exists.
  expect(state).toEqual({
    books: [
      { chainType: "KELV", networkMode: MAIN, contacts: [{ ...bob, id: expect.any(String) }] },
      { chainType: "KELV", networkMode: "Home", contacts: [] },
    ],
    legacyMigrationCompleted: true,
  });
});

test("a damaged record doesn't affect the others", async () => {
  const cy = { nickname: "Cy", address: "c1" };
  // The first has no address and the second is no record, so both are dropped. The third is
  // complete. The last gets a new id and loses its null note.
  const contacts = [
    { id: "1", nickname: "Bob" },
    null,
    { id: "2", ...bob, note: "n" },
    { ...cy, note: null },
  ];
  const state = await reopened({
    version: 2,
    state: {
      books: [{ chainType: "KELV", networkMode: MAIN, contacts }, { chainType: "DOGE" }, 7],
    },
  });
  expect(state).toEqual({
    books: [
      {
        chainType: "KELV",
        networkMode: MAIN,
        contacts: [contacts[2], { ...cy, id: expect.any(String) }],
      },
    ],
    legacyMigrationCompleted: false,
  });
});

test("nicknames are unique within a chain and network, and a full book doesn't accept new contacts", () => {
  expect(book().saveContact(bob, "KELV", MAIN)).toBe("saved");
  expect(book().saveContact({ ...bob, address: "a2" }, "KELV", MAIN)).toBe("duplicate");
  expect(book().saveContact({ ...bob, nickname: "bob" }, "KELV", MAIN)).toBe("saved");
  expect(book().saveContact(bob, "KELV", "TEST_NET_2")).toBe("saved");
  expect(names("KELV")).toEqual(["Bob", "bob"]);

  useAddressBookStore.setState({
    books: [{ chainType: "KELV", networkMode: MAIN, contacts: many(100) }],
  });
  expect(book().saveContact(bob, "KELV", MAIN)).toBe("full");
  // The book is full as well, but a taken nickname is reported first.
  expect(book().saveContact({ ...bob, nickname: "n7" }, "KELV", MAIN)).toBe("duplicate");
});

test("a contact for several chains is saved on all of them or on none", () => {
  // ETH is repeated to show that it's saved only once.
  const chains = ["ETH", "VEXA", "ETH"] as const;
  useAddressBookStore.setState({
    books: [{ chainType: "VEXA", networkMode: MAIN, contacts: many(100) }],
  });
  const none = { savedChains: [], duplicateChains: [], fullChains: ["VEXA"] };
  expect(book().saveContactToChains(bob, chains, MAIN)).toEqual(none);
  expect(names("ETH")).toEqual([]);

  // Leaves 99 contacts, so VEXA has room for one more.
  book().deleteContact("0", "VEXA", MAIN);
  expect(book().saveContactToChains(bob, chains, MAIN).savedChains).toEqual(["ETH", "VEXA"]);
  const ids = (["ETH", "VEXA"] as const).map((chain) => book().getContacts(chain, MAIN).at(-1)!.id);
  expect(new Set(ids).size).toBe(2);
});

test("a changed contact keeps its position and id, and can't take another's nickname", () => {
  for (const nickname of ["Bob", "Cy"]) {
    book().saveContact({ nickname, address: "a", note: "n" }, "KELV", MAIN);
  }
  const { id } = book().getContacts("KELV", MAIN)[0]!;
  const change = (nickname: string) => book().updateContact(id, { ...bob, nickname }, "KELV", MAIN);
  expect(change("Cy")).toBe("duplicate");
  expect(change("Bob")).toBe("updated");
  // `bob` has no note, so this also shows that an update replaces the old note "n" instead of
  // keeping it.
  expect(book().getContacts("KELV", MAIN)[0]).toEqual({ id, ...bob });
  expect(book().updateContact("?", bob, "KELV", MAIN)).toBe("not-found");

  expect(book().deleteContact(id, "KELV", MAIN)).toBe("deleted");
  expect(book().deleteContact(id, "KELV", MAIN)).toBe("not-found");
  expect(names("KELV")).toEqual(["Cy"]);
});
