/*
 * Tests restoring with the user and address book stores and a simulated network. Each test builds
 * backup records from newly created accounts, restores them, and then compares the outcome with
 * what the stores contain. The user store is reset before each test, so the device starts without
 * accounts.
 */
import { useAddressBookStore } from "@/contacts/useAddressBookStore";
import { useUserStore } from "@/user/accounts/useUserStore";
import { withoutAccountSecrets } from "@/user/secrets/accountSecrets";
import { createTestAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import type { BackupAccount, BackupPayload } from "./backupFormat";
import { restoreBackup } from "./restoreBackup";

const net = localNetwork();
const user = () => useUserStore.getState();
const names = () => user().accounts.map(({ name }) => name);

/**
 * Only the phrase of the created account is needed. The account itself isn't in the user store, so
 * a restore finds it missing.
 */
async function recordOf(name: string, networkMode = "MAIN_NET"): Promise<BackupAccount> {
  const { mnemonic } = await createTestAccount(name, networkMode);
  return { accountType: "DAZ", name, networkMode, privacyLevel: "pseudonym", mnemonic };
}
const restore = (accounts: BackupAccount[], more: Partial<BackupPayload> = {}) =>
  restoreBackup({ version: 3, accounts, ...more }, () => undefined);

beforeEach(async () => {
  // Loading has to finish first, or the saved state could arrive after the reset and replace it.
  await useUserStore.persist.whenLoaded();
  useUserStore.setState(useUserStore.getInitialState());
});

test("if an account can't be restored, the others still are, and the next attempt adds it", async () => {
  const accounts = [await recordOf("Ada"), await recordOf("Bo")];
  // Records are restored in order, so this single failure hits Ada and not Bo.
  net.next({ method: "kelvsnp_generateFromMnemonic", status: 500 });
  expect(await restore(accounts)).toMatchObject({ failed: ["Ada"], skipped: [] });
  // No active user: restoring doesn't select an account.
  expect([names(), user().activeUser]).toEqual([["Bo"], null]);
  // Bo is now on the device with his phrase, so `mergeAccounts` skips him and only Ada is tried
  // again.
  const { firstRestored, skipped } = await restore(accounts);
  expect([firstRestored?.name, skipped]).toEqual(["Ada", ["Bo"]]);
  expect(await restore(accounts)).toMatchObject({ skipped: ["Ada", "Bo"], failed: [] });
  expect(names()).toEqual(["Bo", "Ada"]);
});

test("an account that's in the file twice is added once, and an account without its keys gets them back", async () => {
  const ada = await recordOf("Ada");
  // Neither record is on the device at first, so both are tried. The second one is then found in
  // the store and reported under the stored name, not as "Twin".
  expect(await restore([ada, { ...ada, name: "Twin" }])).toMatchObject({ skipped: ["Ada"] });
  // Without its phrase, the account can't be recognized by `mergeAccounts`. It has to be found
  // after its keys have been generated again.
  const [lost] = user().accounts.map(withoutAccountSecrets);
  // Older accounts have no privacy level of their own.
  for (const older of [{}, { privacyLevel: undefined }]) {
    user().setAccounts([{ ...lost!, name: "Mine", ...older }]);
    const { firstRestored } = await restore([ada]);
    // The name on the device wins over the name in the backup, and no second account appears.
    expect([firstRestored?.name, names()]).toEqual(["Mine", ["Mine"]]);
    expect(user().accounts[0]).toMatchObject({ mnemonic: ada.mnemonic });
  }
});

test("an account on another network is restored through that network's node, and the wallet's network doesn't change", async () => {
  const there = await recordOf("Ada", "TEST_NET_2");
  // This network is neither built in nor added, so the restore has to fail before the phrase is
  // sent to any node.
  const nowhere = { ...(await recordOf("Bo")), networkMode: "Elsewhere" };
  // Requests made while creating the records don't count.
  const before = net.calls().length;
  const modes = new Set<string>();
  // Collects every value during the restore, so that even a brief switch of the network would show
  // up.
  const stop = useUserStore.subscribe((state) => modes.add(state.currentAccountNetworkMode));
  expect(await restore([there, nowhere])).toMatchObject({ failed: ["Bo"] });
  stop();
  expect([...modes]).toEqual(["MAIN_NET"]);
  const asked = net.calls().slice(before);
  expect(asked.filter(({ path }) => !path.includes("/net/test/"))).toEqual([]);
  // Six consecutive words, joined as they would appear in a JSON array, reveal whether the phrase
  // was sent as a list.
  expect(JSON.stringify(asked)).not.toContain(nowhere.mnemonic.slice(0, 6).join('","'));
});

test("a name that's taken on any network gets a suffix, and an empty name is replaced with the end of the address", async () => {
  const first = await recordOf("Ada", "TEST_NET_2");
  // The first Ada is on another network but still blocks the name for the second, which gets the
  // last four characters of its address as a suffix.
  await restore([first, await recordOf("Ada"), { ...(await recordOf("")), name: "" }]);
  const [, second, third] = user().accounts;
  expect(second?.name).toBe(`Ada (${second?.kelvAddress?.slice(-4)})`);
  expect(third?.name).toBe(third?.kelvAddress?.slice(-4));
});

test("new contacts are saved, and accounts are restored even if the address book can't be loaded", async () => {
  const contacts = [{ nickname: "Edith", address: "0x1", note: "Rent" }];
  // The same contact is offered for two chains, without a network mode, so the wallet's current
  // network applies. Only one save is counted, and none when the restore is repeated.
  const addressBook = ["ETH", "DOGE"].map((chainType) => ({ chainType, contacts }));
  const ada = await recordOf("Ada");
  expect(await restore([], { addressBook })).toMatchObject({ contactsSaved: 1 });
  expect(await restore([], { addressBook })).toMatchObject({ contactsSaved: 0 });
  const { persist } = useAddressBookStore;
  const loading = jest.spyOn(persist, "whenLoaded").mockResolvedValue(false);
  const outcome = await restore([ada], { addressBook });
  // Undone before the check, so that a failed expectation doesn't leave the mock in place.
  loading.mockRestore();
  expect(outcome).toMatchObject({ haveContactsFailed: true, firstRestored: { name: "Ada" } });
});
