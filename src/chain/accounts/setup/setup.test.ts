/*
 * Runs the account setup flows against a local network, with the real user store and vault
 * modules. Most tests generate an account, pass it or its phrase to a flow, and then compare the
 * stored list, whose order matters in the assertions. Failures are caused by replacing a step, a
 * dependency or a response of the network.
 */
import { ACCOUNT_LISTENERS } from "@/app/accountListeners";
import { PrivacyLevel } from "@/base/config/constants";
import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { setDependencies } from "@/base/dependencies/dependencies";
import { secureVault } from "@/security/vault/secureVault";
import type { DAZAccount } from "@/user/accounts/account";
import { setAccountListeners } from "@/user/accounts/accountListeners";
import { useUserStore } from "@/user/accounts/useUserStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { accountSecretId, withoutAccountSecrets } from "@/user/secrets/accountSecrets";
import { localNetwork } from "../../../../tools/test/localNetwork";
import { getDAZUserStatus } from "../../node/dazAccount";
import { importAccount } from "./importAccount";
import { findLegacyAccounts, importLegacyAccounts } from "./importLegacyAccounts";
import { finalizeAccount, generateAccount, NameTakenError } from "./newAccount";
import { board, register, saveSecrets, store } from "./activationSteps";
import { upgradeAccount } from "./upgradeAccount";

const { MAIN_NET, TEST_NET_2 } = DEFAULT_NETWORK_MODE;
const { pseudonym, fullPrivacy } = PrivacyLevel;
const net = localNetwork();
/**
 * Leaves out `openDerivedWallets`, so accounts finalized with these steps get no wallets on other
 * chains.
 */
const steps = { board: board({ isBrandNewAccount: true }), register, saveSecrets, store };

/**
 * Reads the state anew on each call. A snapshot kept in a variable wouldn't show later changes.
 */
const user = () => useUserStore.getState();
const names = () => user().accounts.map(({ name }) => name);
const wordsOf = ({ mnemonic = [] }: DAZAccount) => mnemonic;

// The reset waits for the saved state, so that loading can't overwrite it afterwards. Only the
// user store is reset here.
beforeEach(async () => {
  await useUserStore.persist.whenLoaded();
  useUserStore.setState(useUserStore.getInitialState());
});

test.each(["board", "register", "saveSecrets"] as const)(
  "an account isn't stored if the %s step fails, and trying again activates it",
  async (step) => {
    const account = await generateAccount("Ada", pseudonym);
    // Replaces just the step under test. The steps before it still run, so the later attempt also
    // shows that they can be repeated.
    const refused = () => Promise.reject(new Error("no"));
    await expect(finalizeAccount(account, { ...steps, [step]: refused })).rejects.toThrow("no");
    expect(names()).toEqual([]);

    await finalizeAccount(account, steps);
    // The second call finds an account with the same name, detector root key and network. It skips
    // the steps and only makes that account the current one, so the list still has one "Ada".
    await finalizeAccount(account, steps);
    expect([names(), user().activeUser]).toEqual([["Ada"], "Ada"]);
    const status = await getDAZUserStatus({ ...account, privacyLevel: pseudonym });
    expect(status.totalBalance).toBe("10000000000");
    // The vault entry is found by network and short address, not by the account's name.
    const secrets = await secureVault.get(`kelv:MAIN_NET:${account.shortAddress}`);
    expect(secrets).toMatchObject({ mnemonic: account.mnemonic });
  },
);

test("a new account is rejected if another one took its name in the meantime", async () => {
  await finalizeAccount(await generateAccount("Ada", pseudonym), steps);
  // Has the same name but new keys, so the comparison of the detector root keys fails and the
  // error is thrown before any step runs.
  const second = await generateAccount("Ada", pseudonym);
  await expect(finalizeAccount(second, steps)).rejects.toThrow(NameTakenError);
  expect(names()).toEqual(["Ada"]);
});

test("a new account doesn't take over the wallets that a deleted account of the same name left behind", async () => {
  setAccountListeners(ACCOUNT_LISTENERS);
  const left = { network: "bitcoin", address: "bc1-left", assets: {} } as const;
  const wallets = { type: 0, networkMode: MAIN_NET, networks: { bitcoin: left } };
  await useOtherAssetsStore.persist.whenLoaded();
  // "Ada" isn't in the user's list yet, so saving an account of that name first deletes what is
  // left under it. "Bo" is never added, which shows that the deletion is limited to the new name.
  for (const name of ["Ada", "Bo"]) useOtherAssetsStore.getState().upsertAccount(name, wallets);
  await finalizeAccount(await generateAccount("Ada", pseudonym), steps);
  expect(useOtherAssetsStore.getState().accounts).toEqual({ Bo: wallets });
});

// The dependency is a loader that resolves to the function that creates the wallets. For "Ada" the
// loader itself rejects, and `openDerivedWallets` swallows that error, so the import still
// succeeds.
test("an account is imported with its wallets on other chains, or without them if their code can't be loaded", async () => {
  const opened: string[] = [];
  const open = async ({ name }: { name: string }) => opened.push(name);
  for (const [name, derivedWallets] of [
    ["Ada", () => Promise.reject(new Error("Loading module failed"))],
    ["Bo", async () => open],
  ] as const) {
    setDependencies({ derivedWallets });
    const { mnemonic = [] } = await generateAccount(name, pseudonym);
    const params = { name, networkMode: MAIN_NET, words: mnemonic, privacyLevel: pseudonym };
    await importAccount(params);
  }
  expect([names(), opened]).toEqual([["Ada", "Bo"], ["Bo"]]);
});

test("a phrase can be imported once for each network and privacy level", async () => {
  const words = wordsOf(await generateAccount("Ada", pseudonym));
  // Gives undefined if the account was activated, or the name of the stored account if there was
  // nothing to import.
  const bring = async (name: string, networkMode: string, privacyLevel: PrivacyLevel) =>
    (await importAccount({ name, networkMode, words, privacyLevel }))?.name;
  expect(await bring("Ada", MAIN_NET, pseudonym)).toBeUndefined();
  expect(await bring("Shielded", MAIN_NET, fullPrivacy)).toBeUndefined();
  expect(await bring("Test", TEST_NET_2, pseudonym)).toBeUndefined();
  expect(await bring("Copy", MAIN_NET, pseudonym)).toBe("Ada");
  expect(names()).toEqual(["Ada", "Shielded", "Test"]);
  // The last request only returned "Ada" and didn't switch to it, so the test network of the
  // account imported before it stays current.
  expect(user().currentAccountNetworkMode).toBe(TEST_NET_2);
});

test("importing the phrase of an account with lost keys restores them, and doesn't add another account", async () => {
  const account = await generateAccount("Ada", pseudonym);
  await finalizeAccount(account, steps);
  await finalizeAccount(await generateAccount("Bo", pseudonym), steps);
  const [ada, bo] = user().accounts;
  // The keys are removed from the list here and from the vault below. The import has to put them
  // back in both places for the last two assertions to hold.
  useUserStore.setState({ accounts: [withoutAccountSecrets(ada!), bo!] });
  await secureVault.delete(accountSecretId(account));

  const words = wordsOf(account);
  const order = { name: "Again", networkMode: MAIN_NET, words, privacyLevel: pseudonym };
  // Undefined shows that the activation ran, instead of returning early with the stored account.
  // The requested name "Again" is dropped in favor of "Ada".
  expect(await importAccount(order)).toBeUndefined();
  expect(names()).toEqual(["Ada", "Bo"]);
  expect(user().accounts[0]).toMatchObject({ shortAddress: account.shortAddress, mnemonic: words });
  expect(await secureVault.get(accountSecretId(account))).toMatchObject({ mnemonic: words });
});

describe("the accounts of a legacy phrase", () => {
  test("get names that aren't taken, and existing accounts stay as they are", async () => {
    const words = wordsOf(await generateAccount("Ada", pseudonym));
    // Lives on another network but still blocks the name "Old-1", because names are unique across
    // the whole list. Stored accounts are matched by address only within one network.
    const stranger = { name: "Old-1", networkMode: TEST_NET_2, userID: "stranger" };
    useUserStore.setState({ accounts: [stranger] });
    const found = await findLegacyAccounts(words, "Old", MAIN_NET);
    expect(found.map(({ name }) => name)).toEqual(["Old-0", "Old-2", "Old-3", "Old-4", "Old-5"]);
    await importLegacyAccounts(found.slice(0, 2), MAIN_NET);

    const again = await findLegacyAccounts(words, "New", MAIN_NET);
    // The two imported accounts keep their names without using up new ones, so the third account
    // gets "New-0" and not "New-2".
    expect(again.map(({ name }) => name)).toEqual(["Old-0", "Old-2", "New-0", "New-1", "New-2"]);
    await importLegacyAccounts(again, MAIN_NET);
    expect(names()).toEqual(["Old-1", "Old-0", "Old-2", "New-0", "New-1", "New-2"]);
    // "Old-0" becomes current because it's the first account found, even though this import didn't
    // add it again.
    expect([user().activeUser, user().accounts[0]]).toEqual(["Old-0", stranger]);
  });

  // The accounts are onboarded in parallel, and the list is written only after all of them have
  // succeeded. One failed response is therefore enough to keep it empty.
  test("are not imported at all if one of them fails", async () => {
    const words = wordsOf(await generateAccount("Ada", pseudonym));
    const found = await findLegacyAccounts(words, "Old", MAIN_NET);
    net.next({ method: "kelvsn_userOnboarding", status: 500 });
    await expect(importLegacyAccounts(found, MAIN_NET)).rejects.toThrow("JSON_RPC_ERROR");
    expect(names()).toEqual([]);
  });
});

describe("the upgrade of an account with a plain pseudonym address", () => {
  const reports = { onStatus: jest.fn(), onGenerated: jest.fn() };

  // Turns a new account into one from before the upgrade: the plain pseudonym addresses move to
  // the main fields, and the legacy fields are dropped. `change` is spread last, so it can
  // override or remove anything.
  async function oldAccount(change: Partial<DAZAccount> = {}): Promise<DAZAccount> {
    const { pseudonymShortAddressLegacy, pseudonymLongAddressLegacy, ...account } =
      await generateAccount("Ada", pseudonym);
    return {
      ...account,
      userID: pseudonymShortAddressLegacy,
      shortAddress: pseudonymShortAddressLegacy,
      kelvAddress: pseudonymLongAddressLegacy,
      ...change,
    };
  }

  test("changes its address in place, and leaves an account of the same name on another network alone", async () => {
    const account = await oldAccount();
    // Shares everything but the network, and comes first in the list. An update that looked for
    // the name or user ID alone would change this account instead.
    const namesake = { ...account, networkMode: TEST_NET_2 };
    useUserStore.setState({ accounts: [namesake, account] });
    await upgradeAccount(account, reports);
    const [untouched, upgraded] = user().accounts;
    expect(untouched).toEqual(namesake);
    // The old short address must survive in the legacy field, and the recovery phrase must stay.
    expect(upgraded).toMatchObject({
      shortAddress: account.address?.pseudonymCTShort,
      userID: account.address?.pseudonymCTShort,
      pseudonymShortAddressLegacy: account.shortAddress,
      mnemonic: account.mnemonic,
    });
    expect(reports.onStatus.mock.calls).toEqual([["generating"], ["onboarding"], ["registering"]]);
  });

  // In the first case, the stored key can't match the one that belongs to the phrase. In the
  // second, there is no phrase to generate the new addresses from.
  test.each([
    [{ detectorRootKey: "another" }, "wallet:accountUpgrade.detectorRootKeyMismatch"],
    [{ mnemonic: undefined }, "wallet:accountUpgrade.noMnemonicFound"],
  ])("stops before anything changes if the account has %p", async (change, reason) => {
    const account = await oldAccount(change);
    useUserStore.setState({ accounts: [account] });
    await expect(upgradeAccount(account, reports)).rejects.toMatchObject({ reason });
    // The node must not have been asked to board the account, and the stored record must be the
    // same as before.
    expect(net.calls({ method: "kelvsnp_onBoarding" })).toEqual([]);
    expect(user().accounts).toEqual([account]);
  });
});
