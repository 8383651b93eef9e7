// Devices that were used before, with the data that the app finds at startup.
import { createHash } from "node:crypto";
import type { Page } from "playwright-core";
import { callNode, createTestWallet } from "../localnet/testWallet";
import { passSplash, type Scene } from "./scene";
import { PASSCODE, unlock } from "./user";

/** A blank page on a device with these saved records. The app isn't open yet. */
export async function pageWithStorage(
  { context, load }: Pick<Scene, "context" | "load">,
  saved: Record<string, string>,
): Promise<Page> {
  const blankPath = "/beside-the-app";
  await context.route(blankPath, (route) => route.fulfill({ contentType: "text/html", body: "" }));
  const page = await load(blankPath);
  await page.evaluate(
    (records) =>
      new Promise<void>((resolve) => {
        const opening = indexedDB.open("norvane-storage", 1);
        opening.onupgradeneeded = () => opening.result.createObjectStore("records");
        opening.onsuccess = () => {
          const writing = opening.result.transaction("records", "readwrite");
          for (const [key, value] of Object.entries(records)) {
            writing.objectStore("records").put(value, key);
          }
          writing.oncomplete = () => resolve();
        };
      }),
    saved,
  );
  return page;
}

/** The app on a device with these saved records, past its splash. */
export async function openWithStorage(
  scene: Pick<Scene, "context" | "load">,
  saved: Record<string, string>,
  path = "/",
): Promise<Page> {
  const page = await pageWithStorage(scene, saved);
  await page.goto(path);
  await passSplash(page);
  return page;
}

/**
 * An account of the local network as an older version of the app saved it, including its keys. At startup, the app
 * moves those to the vault.
 */
export async function savedAccount(
  { network }: Pick<Scene, "network">,
  name: string,
  overrides: { networkMode?: "TEST_NET_2"; [member: string]: unknown } = {},
) {
  const networkName = overrides.networkMode ? "test" : "main";
  const { keys, shortAddress, longAddress } = await createTestWallet(network, {
    network: networkName,
  });
  return {
    ...keys,
    name,
    networkMode: "MAIN_NET",
    userID: shortAddress,
    shortAddress,
    kelvAddress: longAddress,
    privacyLevel: "pseudonym",
    pseudonymShortAddressLegacy: keys.address.pseudonymShort as string,
    ...overrides,
  };
}

/** An account that was created with an older version of the app. */
export async function savedLegacyAccount({ network }: Pick<Scene, "network">) {
  const appID = "d41c07ab";
  const { keys } = await createTestWallet(network);
  const response = await fetch(`${network.origin}/v1/json-rpc/onboarding`, {
    method: "POST",
    body: JSON.stringify({ deviceId: "old", appId: appID }),
  });
  const { payload } = (await response.json()) as { payload: string };
  const path = "legacy/v1/single-account";
  const headers = { authorization: `Token ${payload}` };
  const callLegacyNode = (method: string, params: object) =>
    callNode(network, method, { appID, ...params }, { path, headers });
  const [{ account: generated }] = await callLegacyNode("kelvsn_accountGenerateFromMnemonic", {
    mnemonic: keys.mnemonic,
    sequenceNumbers: [0],
    verbose: true,
  });
  const { privateKey } = generated;
  const { userID, account } = await callLegacyNode("kelvsn_userOnboarding", {
    privateKey,
    storePrivateKey: false,
  });
  return { ...account, name: "Old", networkMode: "MAIN_NET", userID, privateKey };
}

/** The value of "user-storage". The first account is the active one. */
export const userStorage = (accounts: { name: string }[], extraState: object = {}): string =>
  JSON.stringify({ state: { accounts, activeUser: accounts[0]?.name, ...extraState }, version: 1 });

const DEVICE_ID = "0123456789abcdef";

/** The passcode's hash, as the first versions stored it. */
function passcodeHash(): string {
  const md5 = (data: string | Buffer) => createHash("md5").update(data).digest();
  return md5(md5(DEVICE_ID + PASSCODE)).toString("hex");
}

/** What a device with these accounts and a passcode has saved. */
export const lockedStorage = (accounts: { name: string }[], extraState: object = {}) => ({
  "device-id": DEVICE_ID,
  "user-storage": userStorage(accounts, { passcode: passcodeHash(), ...extraState }),
});

/** The unlocked wallet of a user with these accounts and a passcode. */
export async function openAndUnlock(
  scene: Scene,
  accounts: { name: string }[],
  extraState: object = {},
) {
  const page = await openWithStorage(scene, lockedStorage(accounts, extraState));
  await unlock(page);
  return page;
}

type Wallets = Record<string, { address: string }>;

/** An account's wallets on the other chains and on layer 2 ("vexa"), once the app has created and saved them all. */
export async function waitForWallets(page: Page, name: string): Promise<Wallets> {
  for (;;) {
    const [others, vexa] = await page.evaluate(
      () =>
        new Promise<string[]>((resolve) => {
          const opening = indexedDB.open("norvane-storage", 1);
          opening.onsuccess = () => {
            const records = opening.result.transaction("records").objectStore("records");
            const readings = ["other-assets-store", "vexa-store"].map((key) => records.get(key));
            records.transaction.oncomplete = () => {
              opening.result.close();
              resolve(readings.map(({ result }) => (result as string | undefined) ?? "{}"));
            };
          };
        }),
    );
    const accountIn = <T>(text = "{}") =>
      (JSON.parse(text) as { state?: { accounts: Record<string, T | undefined> } }).state?.accounts[
        name
      ];
    const wallets = accountIn<{ networks: Wallets }>(others)?.networks;
    const vexaWallet = accountIn<{ address: string }>(vexa);
    if (wallets?.["zcash"] && vexaWallet?.address) return { ...wallets, vexa: vexaWallet };
    await page.waitForTimeout(300);
  }
}

/** The IDs of all secrets in the device's vault. */
export const readVaultIds = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<string[]>((resolve) => {
        const opening = indexedDB.open("norvane-vault");
        opening.onsuccess = () => {
          const reading = opening.result.transaction("records").objectStore("records").getAllKeys();
          reading.onsuccess = () => {
            opening.result.close();
            resolve(reading.result.map(String));
          };
        };
      }),
  );
