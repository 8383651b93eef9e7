import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { storage } from "@/base/storage/storage";
import { ensureOtherAssetsNetworks } from "@/otherassets/derived/otherAssetsWallet";
import { secureVault as deviceVault } from "@/platform/secureVault";
import { waitForSecretStores } from "@/security/vault/secretHolders";
import { secureVault } from "@/security/vault/secureVault";
import type { DAZAccount } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import { useVexaStore } from "@/user/layer2/useVexaStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { isOtherAssetsSetupComplete } from "@/user/otherAssets/walletSet";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { ensureDerivedWallets } from "./ensureDerivedWallets";

const net = localNetwork();
const vexa = () => useVexaStore.getState().accounts.Ada;
const others = () => useOtherAssetsStore.getState().accounts.Ada;
const ensure = (account: DAZAccount) => ensureDerivedWallets(account, "MAIN_NET");
/** Resolves once the wallets on the other chains are saved, just before the layer-2 wallet is. */
const waitForOtherAssets = () =>
  new Promise<void>((resolve) => {
    const stop = useOtherAssetsStore.subscribe(() => resolve(stop()));
  });
const keysInVault = async () =>
  (await secureVault.list()).filter((id) => /^(vexa|oa):/.test(id)).length;

let ada: DAZAccount;
beforeEach(async () => {
  jest.restoreAllMocks();
  jest.spyOn(console, "warn").mockReturnValue(undefined);
  jest.spyOn(console, "error").mockReturnValue(undefined);
  useServerConfigStore.getState().clearServerConfig();
  await waitForSecretStores();
  useVexaStore.setState(useVexaStore.getInitialState());
  useOtherAssetsStore.setState(useOtherAssetsStore.getInitialState());
  for (const id of await secureVault.list()) await secureVault.delete(id);
  ada = await createTestAccount();
  makeCurrent(ada);
});

test("simultaneous requests create an account's wallets only once, and later ones leave them alone", async () => {
  await loadMainNetConfig();
  const runs = await Promise.all([ensure(ada), ensure(ada)]);
  const opened = { vexa: "created", otherAssets: "created", onBoarded: true };
  expect(runs).toEqual([opened, opened]);
  expect(runs[0]).toBe(runs[1]);
  expect(vexa()).toMatchObject({ type: 0, balance: "1", networkMode: "MAIN_NET" });
  expect(vexa()?.address).toBe(others()?.networks.ethereum?.address);
  expect(isOtherAssetsSetupComplete(others(), "MAIN_NET")).toBe(true);
  expect(await secureVault.get(`vexa:MAIN_NET:${vexa()?.address}`)).toEqual({
    v: 1,
    privateKey: vexa()?.privateKey,
  });

  expect(await ensure(ada)).toEqual({ vexa: "present", otherAssets: "present", onBoarded: true });
  expect(net.calls({ method: "onBoarding" })).toHaveLength(1);
});

test("missing keys are restored from the recovery phrase, and nothing else about the wallets changes", async () => {
  await ensure(ada);
  const { privateKey, ...locked } = { ...vexa()!, balance: "7", stakedKelv: "1" };
  useVexaStore.getState().upsertAccount("Ada", locked);
  const { zcash: _, ...networks } = others()!.networks;
  useOtherAssetsStore.getState().upsertAccount("Ada", { ...others()!, networks });
  useOtherAssetsStore.getState().upsertAssetBalance("Ada", "tron", "trx", "5");
  expect(await ensure(ada)).toMatchObject({ vexa: "created", otherAssets: "created" });
  expect(vexa()).toEqual({ ...locked, privateKey });
  expect(isOtherAssetsSetupComplete(others(), "MAIN_NET")).toBe(true);
  expect(others()?.networks.tron?.assets.trx?.balance).toBe("5");

  // The key for this address can't be derived from the phrase.
  const foreign = { ...locked, address: `0x${"1".repeat(40)}` };
  useVexaStore.getState().upsertAccount("Ada", foreign);
  await ensure(ada);
  expect(vexa()).toEqual(foreign);
});

test.each([
  ["deleted", () => useUserStore.getState().deleteAccount("Ada")],
  ["renamed", () => useUserStore.getState().changeAccountName("Ada", "Eve", () => undefined)],
])(
  "creating wallets leaves no layer-2 wallet or key behind if the account is %s in the meantime",
  async (_, change) => {
    const run = ensure(ada);
    await waitForOtherAssets();
    change();
    useOtherAssetsStore.getState().removeAccount("Ada");
    await run;
    expect(vexa()).toBeUndefined();
    expect(await secureVault.list("vexa:")).toEqual([]);
  },
);

test("if the account is renamed while its wallets are created, their keys end up in the vault and nowhere else", async () => {
  const run = ensure(ada);
  useUserStore.getState().changeAccountName("Ada", "Eve", () => undefined);
  await Promise.all([run, ensure({ ...ada, name: "Eve" })]);
  await Promise.all([useOtherAssetsStore.persist.flush(), useVexaStore.persist.flush()]);
  const saved = await Promise.all(["other-assets-store", "vexa-store"].map(storage.getItem));
  const { networks } = useOtherAssetsStore.getState().accounts.Eve!;
  const wallets = [
    ...Object.values(networks).map((wallet) => ["oa", wallet] as const),
    ["vexa", useVexaStore.getState().accounts.Eve!] as const,
  ];
  expect(wallets.every(([, { address }]) => saved.join().includes(address))).toBe(true);
  expect(saved.join()).not.toContain("privateKey");
  for (const [kind, { address, privateKey }] of wallets) {
    expect(await secureVault.get(`${kind}:MAIN_NET:${address}`)).toEqual({ v: 1, privateKey });
  }
});

test("creating wallets doesn't overwrite a layer-2 account that the user has imported in the meantime", async () => {
  const run = ensure(ada);
  const own = { address: `0x${"1".repeat(40)}`, balance: "1", type: 1, networkMode: "MAIN_NET" };
  await waitForOtherAssets();
  useVexaStore.getState().upsertAccount("Ada", own);
  expect(await run).toMatchObject({ onBoarded: false });
  expect(vexa()).toEqual(own);
});

test("a key that the vault can't save isn't kept in a store either", async () => {
  const put = jest.spyOn(deviceVault, "put");
  put.mockRejectedValue(new Error("full"));
  expect(await ensure(ada)).toMatchObject({ vexa: "failed", otherAssets: "failed", failed: true });
  expect([vexa(), others()]).toEqual([undefined, undefined]);
  put.mockRestore();
  expect(await ensure(ada)).toMatchObject({ vexa: "created", otherAssets: "created" });
});

test("accounts without a recovery phrase and wallets on another network are left alone", async () => {
  const legacy = { ...ada, shortAddress: `kel1${"a".repeat(128)}` };
  expect(await ensure(legacy)).toMatchObject({ vexa: "skipped", skipped: "legacy" });
  expect(await ensure({ ...ada, mnemonic: [] })).toMatchObject({ skipped: "noMnemonic" });
  const entry = { type: 0, networks: {}, networkMode: "TEST_NET_2" };
  useOtherAssetsStore.getState().upsertAccount("Ada", entry);
  expect(await ensure(ada)).toMatchObject({ skipped: "otherNetwork" });
  await ensureOtherAssetsNetworks(ada.mnemonic!.join(" "), "Ada", "MAIN_NET");
  expect([vexa(), others(), await keysInVault()]).toEqual([undefined, entry, 0]);
});

test("an incomplete set of wallets is completed, but a missing set isn't created", async () => {
  const repair = () => ensureOtherAssetsNetworks(ada.mnemonic!.join(" "), "Ada", "MAIN_NET");
  await repair();
  expect(others()).toBeUndefined();
  const begun = { type: 0, networks: {}, networkMode: "MAIN_NET" };
  useOtherAssetsStore.getState().upsertAccount("Ada", begun);
  await repair();
  expect(isOtherAssetsSetupComplete(others(), "MAIN_NET")).toBe(true);
});
