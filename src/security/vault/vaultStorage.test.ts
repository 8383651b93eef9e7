/*
 * Checks a persisted store whose back end is the vault: what one store instance saves, a second
 * instance created under the same name loads.
 */
import { createPersistedStore } from "@/base/storage/persistedStore";
import { storage } from "@/base/storage/storage";
import { secureVault } from "./secureVault";
import { vaultStorage } from "./vaultStorage";

const openSession = () =>
  createPersistedStore<{ key: string }>(
    { name: "session", backEnd: vaultStorage, saved: ({ key }) => ({ key }) },
    () => ({ key: "" }),
  );

test("a store in the vault is there after a restart, and leaves nothing in the plain storage", async () => {
  const session = openSession();
  await session.persist.whenLoaded();
  session.setState({ key: "k1" });
  await session.persist.flush();

  const again = openSession();
  await again.persist.whenLoaded();
  expect(again.getState().key).toBe("k1");

  jest.spyOn(console, "error").mockImplementation(() => undefined);
  // The JSON breaks off inside a string, so the next load can't parse it. The vault must then list
  // a second id, `session.damaged`, beside the original record.
  await secureVault.put("session", '{"state":{"key":"k1');
  await openSession().persist.whenLoaded();
  expect(await secureVault.list("session")).toEqual(["session", "session.damaged"]);
  expect(await storage.keys()).toEqual([]);
});
