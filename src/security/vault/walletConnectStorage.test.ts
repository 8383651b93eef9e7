/*
 * Runs the kit's storage against the plain storage and the vault, and checks which of the two
 * holds the keychain. Both tests use the same key, whose ending `//keychain` sends it to the
 * vault.
 */
import { storage } from "@/base/storage/storage";
import { secureVault as device } from "@/platform/secureVault";
import { secureWalletConnectStorage as kit } from "./walletConnectStorage";

const KEYCHAIN = "wc@2:core:0.3//keychain";

afterEach(() => jest.restoreAllMocks());

test("the keychain is stored only in the vault, separate from the rest of the kit's state", async () => {
  await kit.setItem(KEYCHAIN, { topic: "session key" });
  await kit.setItem("wc@2:client:0.3//session", [1]);
  // This key lacks the prefix `wc@2:`, so `getEntries` has to leave it out. The keychain is absent
  // there too, since entries come from the plain storage's keys.
  await storage.setItem("user-storage", "{}");
  expect(await storage.getItem(KEYCHAIN)).toBeNull();
  expect(await kit.getItem(KEYCHAIN)).toEqual({ topic: "session key" });
  expect(await kit.getEntries()).toEqual([["wc@2:client:0.3//session", [1]]]);

  // A keychain that an older version writes after that is out of date.
  await storage.setItem(KEYCHAIN, '{"topic":"old"}');
  expect(await kit.getItem(KEYCHAIN)).toEqual({ topic: "session key" });
  expect(await storage.getItem(KEYCHAIN)).toBeNull();
  await kit.removeItem(KEYCHAIN);
  expect(await kit.getItem(KEYCHAIN)).toBeUndefined();
});

test("if the vault fails, the keychain doesn't look empty, and nothing is stored unencrypted instead", async () => {
  jest.spyOn(device, "get").mockRejectedValue(new Error("locked"));
  jest.spyOn(device, "put").mockRejectedValue(new Error("locked"));
  await expect(kit.getItem(KEYCHAIN)).rejects.toThrow("locked");
  await expect(kit.setItem(KEYCHAIN, { topic: "new" })).rejects.toThrow("locked");
  // `setItem` awaits the vault first and has no fallback, so the rejection ends it before it
  // touches the plain storage.
  expect(await storage.getItem(KEYCHAIN)).toBeNull();
});
