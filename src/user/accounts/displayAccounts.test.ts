/*
 * Tests which saved accounts are listed, how a new order is saved, and which accounts need an
 * upgrade. The first two tests share the same five records, including duplicates of one account
 * and a namesake in another network mode. The reordering goes through the real user store.
 */
import type { UserAccount } from "./account";
import { accountsToShow, arrangeDisplayAccounts } from "./displayAccounts";
import { checkAccountNeedsUpgrade } from "./needsUpgrade";
import { useUserStore } from "./useUserStore";

const account = (name: string, userID = "", networkMode = "MAIN_NET"): UserAccount => ({
  name,
  userID,
  networkMode,
});
const [ada, twin, bo, ann, test2] = [
  account("Ada", "1"),
  account("Ada 2", "1"),
  account("Bo"),
  account("Ann"),
  account("Ada", "1", "TEST_NET_2"),
] as const;
const accounts = [ada, test2, bo, twin, ann];
const names = (list: UserAccount[]) => list.map(({ name }) => name);

test("an account that was saved twice is listed once, and the record in use takes precedence", () => {
  expect(names(accountsToShow(accounts, "MAIN_NET", bo))).toEqual(["Ada", "Bo", "Ann"]);
  // The record in use keeps its own place in the list, so "Ada 2" comes after Bo and doesn't move
  // to where Ada was.
  expect(names(accountsToShow(accounts, "MAIN_NET", twin))).toEqual(["Bo", "Ada 2", "Ann"]);
});

test("reordering the accounts doesn't lose any, not even those that aren't listed", async () => {
  // Loading must be over first, or saved data could replace the accounts set next.
  await useUserStore.persist.whenLoaded();
  useUserStore.setState({ accounts, activeUser: "Bo", currentAccountNetworkMode: "MAIN_NET" });
  arrangeDisplayAccounts([ann, ada, bo]);
  // The unlisted duplicate follows the listed accounts, and the account of the other network mode
  // comes last.
  expect(useUserStore.getState().accounts).toEqual([ann, ada, bo, twin, test2]);
  expect(useUserStore.getState().activeUser).toBe("Bo");
});

test.each([
  ["an older pseudonym account", { privacyLevel: "pseudonym" }, true],
  [
    "a current pseudonym account",
    { privacyLevel: "pseudonym", pseudonymShortAddressLegacy: "kel01006" },
    false,
  ],
  ["a shielded account", { privacyLevel: "fullprivacy" }, false],
  ["a legacy account", { detectorRootKey: undefined }, false],
])("whether %s (%p) needs an upgrade: %p", (_, record, expected) => {
  jest.spyOn(console, "info").mockReturnValue(undefined);
  // The record is spread last, so that its undefined detectorRootKey replaces "key" and makes a
  // legacy account.
  const saved = { ...ada, detectorRootKey: "key", ...record } as UserAccount;
  expect(checkAccountNeedsUpgrade(saved)).toBe(expected);
});
