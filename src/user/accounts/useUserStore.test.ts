/*
 * Takes the user store through loading, renaming, deleting and importing accounts, mostly where
 * accounts share a name or an ID. Each test starts with the same three accounts and the test
 * network's Ada active, then calls store actions and checks the accounts, the active name or what
 * the listeners heard. Two tests write to storage by hand first, to act out a startup with old
 * data or an interrupted rename.
 */
import { storage } from "@/base/storage/storage";
import type { UserAccount } from "./account";
import { setAccountListeners, type AccountListener } from "./accountListeners";
import type * as StoreModule from "./useUserStore";
import { finishRename, useUserStore } from "./useUserStore";

const MAIN = "MAIN_NET";
const TEST = "TEST_NET_2";

/**
 * The default ID contains the network, so the two Adas count as different accounts. Passing ""
 * keeps the ID empty, since a default only replaces undefined.
 */
const account = (name: string, networkMode: string, userID = `${name}@${networkMode}`) =>
  ({ name, networkMode, userID, detectorRootKey: "d" }) as UserAccount;

const user = () => useUserStore.getState();
const names = () => user().accounts.map((a) => `${a.name}@${a.networkMode}`);

beforeEach(async () => {
  await useUserStore.persist.whenLoaded();
  useUserStore.setState({
    ...useUserStore.getInitialState(),
    accounts: [account("Ada", MAIN), account("Ada", TEST), account("Bo", TEST)],
    activeUser: "Ada",
    currentAccountNetworkMode: TEST,
  });
});
afterEach(() => jest.restoreAllMocks());

test("accounts saved by the first release load with the current fields", async () => {
  const shielded = `kel01005${"a".repeat(128)}`;
  await storage.setItem(
    "user-storage",
    JSON.stringify({
      version: 0,
      state: {
        passcode: "hash",
        activeUser: "Ada",
        currentAccountNetworkMode: MAIN,
        accountsByNetworkMode: { [MAIN]: [] },
        accounts: [
          { name: "Ada", networkMode: MAIN, detectorRootKey: "d", shortAddress: shielded },
          { name: "Bo", networkMode: MAIN, detectorRootKey: "d", privacyLevel: "PseudonymCT" },
          null,
          { name: "Cy", networkMode: MAIN, shortAddress: `kel1${"a".repeat(128)}` },
        ],
      },
    }),
  );
  // The imported store has already loaded, so a fresh copy of the module is needed to read what
  // was just saved.
  let restarted = useUserStore;
  jest.isolateModules(() => {
    restarted = (require("./useUserStore") as typeof StoreModule).useUserStore;
  });
  await restarted.persist.whenLoaded();
  // The migrated state has to be written back before storage is read below.
  await restarted.persist.flush();

  const saved = JSON.parse((await storage.getItem("user-storage")) ?? "") as object;
  // `version` belongs to the storage format and `migrationVersion` to the account data. The saved
  // state has no `migrationVersion`, so it counts as 0, and since 0 < 2 Bo's old level is renamed.
  // Ada's level is inferred from her address, the null record is dropped, and Cy must come out
  // exactly as saved.
  expect(saved).toEqual({
    version: 1,
    state: {
      passcode: "hash",
      activeUser: "Ada",
      currentAccountNetworkMode: MAIN,
      latestBlockHeight: 0,
      isAccountNetworkMigrated: false,
      migrationVersion: 2,
      customizedNetworks: [],
      accounts: [
        expect.objectContaining({ name: "Ada", privacyLevel: "fullprivacy" }),
        expect.objectContaining({ name: "Bo", privacyLevel: "pseudonym" }),
        { name: "Cy", networkMode: MAIN, shortAddress: `kel1${"a".repeat(128)}` },
      ],
    },
  });
});

test("renaming an account doesn't affect one with the same name on another network", () => {
  user().changeAccountName("Ada", "Eve", () => undefined);
  expect(names()).toEqual(["Ada@MAIN_NET", "Eve@TEST_NET_2", "Bo@TEST_NET_2"]);
  expect(user().activeUser).toBe("Eve");
  // No Ada is left on the test network, so the lookup falls back to the mainnet one and switches
  // the network too.
  user().setCurrentAccount("Ada");
  expect(user().currentAccountNetworkMode).toBe(MAIN);
  user().deleteAccount("Ada");
  expect(names()).toEqual(["Eve@TEST_NET_2", "Bo@TEST_NET_2"]);
  // The current network is still mainnet, which has no accounts now. Those on the test network
  // aren't picked instead.
  expect(user().activeUser).toBeNull();
});

test("deleting an account that was saved twice deletes both records, but no other account", () => {
  const onDelete = jest.fn();
  setAccountListeners([{ onDelete, warning: "" }]);
  const ada = "Ada@TEST_NET_2";
  const nobody = [account("Cy", TEST, ""), account("Di", TEST, "")];
  // Ada 2 has Ada's ID and network, so it's a duplicate. Ada 3 has the same ID on another network
  // and must stay.
  user().addAccount([account("Ada 2", TEST, ada), account("Ada 3", MAIN, ada), ...nobody]);
  user().deleteAccount("Ada");
  expect(names()).toEqual([
    "Ada@MAIN_NET",
    "Bo@TEST_NET_2",
    "Ada 3@MAIN_NET",
    "Cy@TEST_NET_2",
    "Di@TEST_NET_2",
  ]);
  expect(user().activeUser).toBe("Bo");
  // One call per deleted record, in list order. Ada's name is still used on mainnet, while nobody
  // else is called Ada 2.
  expect(onDelete.mock.calls).toEqual([
    [expect.objectContaining({ nameShared: true, secretsShared: false })],
    [expect.objectContaining({ nameShared: false, secretsShared: false })],
  ]);
});

test("an account can't take a name that's in use on any network", () => {
  const onChecked = jest.fn();
  user().changeAccountName("Bo", "Ada", onChecked);
  expect(onChecked).toHaveBeenCalledWith(true);
  expect(names()).toContain("Bo@TEST_NET_2");
});

test("an import replaces only the same account, never a different one with the same name", () => {
  user().addMutilpleAccounts([
    { ...account("Bo", TEST), kelvAddress: "new" },
    account("Bo", TEST, "somebody else"),
  ]);
  // The first import takes the old Bo's place at index 2. The second has a different ID, so it's
  // appended.
  expect(user().accounts.slice(2)).toEqual([
    { ...account("Bo", TEST), kelvAddress: "new" },
    account("Bo", TEST, "somebody else"),
  ]);
});

test("listeners are told if another account shares the name or the secrets, even if one listener fails", () => {
  jest.spyOn(console, "warn").mockImplementation(() => undefined);
  const heard = { onDelete: jest.fn(), onRename: jest.fn(), warning: "" };
  const broken: AccountListener = {
    warning: "Clean-up failed:",
    onDelete: () => {
      throw new Error("full");
    },
  };
  setAccountListeners([broken, heard]);
  // Without a user ID this account isn't a duplicate of Ada, so it survives her deletion. Its
  // address equals her ID, which makes both the same account when shared secrets are checked.
  user().addAccount([{ ...account("Ada again", TEST, ""), shortAddress: "Ada@TEST_NET_2" }]);

  user().deleteAccount("Ada");
  expect(heard.onDelete).toHaveBeenCalledWith(
    expect.objectContaining({ networkMode: TEST, nameShared: true, secretsShared: true }),
  );
  expect(console.warn).toHaveBeenCalledWith("Clean-up failed:", "Error: full");
  expect(names()).not.toContain("Ada@TEST_NET_2");

  heard.onDelete.mockClear();
  user().changeAccountName("Bo", "Cy", () => undefined);
  // What a deleted account named Cy left behind must not become Bo's.
  expect(heard.onDelete).toHaveBeenCalledWith(expect.objectContaining({ account: { name: "Cy" } }));
  expect(heard.onRename).toHaveBeenCalledWith(
    expect.objectContaining({ newName: "Cy", networkMode: TEST, nameShared: false }),
  );
});

test("finishing an interrupted rename tells listeners if an account on another network now has the old name", async () => {
  const onRename = jest.fn();
  // `finishRename` returns early if no listener has a store, so one is given here.
  setAccountListeners([{ onRename, stores: [useUserStore.persist], warning: "" }]);
  await storage.setItem(
    "account-rename",
    JSON.stringify({ name: "Cy", newName: "Bo", networkMode: TEST }),
  );
  // Bo is in use on the test network and Cy isn't, so the rename is finished from Cy to Bo. This
  // Cy is on mainnet, which only sets `nameShared`.
  user().addAccount([account("Cy", MAIN)]);
  await finishRename();
  expect(onRename.mock.calls).toEqual([
    [{ account: { name: "Cy" }, newName: "Bo", networkMode: TEST, nameShared: true }],
  ]);
  // The record is removed only after the listeners' stores have been saved.
  expect(await storage.getItem("account-rename")).toBeNull();
});

test("removing a user-added network deletes its accounts and switches back to mainnet", () => {
  user().addCustomizedNetwork({ name: "Home", appID: "", rpcUrl: "", nnsUrl: "", explorerUrl: "" });
  user().addAccount([account("Cy", "Home")]);
  user().changeCurrentAccountNetworkMode("Home");
  expect(user().activeUser).toBe("Cy");
  user().removeCustomizedNetwork("Home");
  // The removed network was the current one, so the first mainnet account becomes active.
  expect(user()).toMatchObject({
    activeUser: "Ada",
    currentAccountNetworkMode: MAIN,
    customizedNetworks: [],
  });
  expect(names()).not.toContain("Cy@Home");
});
