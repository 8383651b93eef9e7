// A device that has been used before: what the app finds saved when it starts.
import type { Page } from "playwright-core";
import { openTestWallet } from "../localnet/testWallet";
import { passSplash, type Scene } from "./scene";

/** Opens the app on a device that has these texts saved under these names. */
export async function openWith(
  { context, load }: Scene,
  saved: Record<string, string>,
  path = "/",
): Promise<Page> {
  const besideTheApp = "/beside-the-app";
  await context.route(besideTheApp, (route) =>
    route.fulfill({ contentType: "text/html", body: "" }),
  );
  const page = await load(besideTheApp);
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
  await page.goto(path);
  await passSplash(page);
  return page;
}

/** An account of the local network as an older app has saved it, keys and all: the vault takes those at the start. */
export async function savedAccount({ network }: Scene, name: string, more: object = {}) {
  const { keys, shortAddress, longAddress } = await openTestWallet(network);
  return {
    ...keys,
    name,
    networkMode: "MAIN_NET",
    userID: shortAddress,
    shortAddress,
    kelvAddress: longAddress,
    privacyLevel: "pseudonym",
    pseudonymShortAddressLegacy: keys.address.pseudonymShort as string,
    ...more,
  };
}

/** The text of "user-storage"; the first account is the one in use. */
export const userStorage = (accounts: { name: string }[], more: object = {}): string =>
  JSON.stringify({ state: { accounts, activeUser: accounts[0]?.name, ...more }, version: 1 });
