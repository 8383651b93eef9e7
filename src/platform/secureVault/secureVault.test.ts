import type * as SecureStoreModule from "../secureStore";
import type * as VaultModule from "./";

/** The vault and the secure store as they are after a reload. */
function restart() {
  let page: (typeof VaultModule & typeof SecureStoreModule) | undefined;
  jest.isolateModules(
    () =>
      (page = {
        ...(require("./") as typeof VaultModule),
        ...(require("../secureStore") as typeof SecureStoreModule),
      }),
  );
  return page!;
}

const open = (name: string) =>
  new Promise<IDBObjectStore>((resolve, reject) => {
    const request = indexedDB.open(name);
    request.onsuccess = () =>
      resolve(request.result.transaction("records", "readwrite").objectStore("records"));
    request.onerror = () => reject(new Error("not opened"));
  });

const done = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve) => (request.onsuccess = () => resolve(request.result)));

test("records survive a reload, their encryption keys can't be exported, and the vault lists only its own records", async () => {
  const { secureVault, secureStore } = restart();
  await Promise.all([secureVault.put("kelv:a", "phrase ✓"), secureVault.put("oa:b", "key")]);
  await secureStore.setItem("API_KEY", "token");

  const next = restart();
  expect(await next.secureVault.get("kelv:a")).toBe("phrase ✓");
  expect(await next.secureStore.getItem("API_KEY")).toBe("token");
  expect(await next.secureVault.list("")).toEqual(["kelv:a", "oa:b"]);
  expect(await next.secureVault.list("oa:")).toEqual(["oa:b"]);
  await next.secureVault.delete("oa:b");
  expect(await next.secureVault.get("oa:b")).toBeNull();

  const keys = (await done((await open("norvane-keys")).getAll())) as CryptoKey[];
  expect(keys.map(({ extractable }) => extractable)).toEqual([false, false]);
});

test("a record counts as missing if it was moved to another id or its encryption key is lost", async () => {
  const { secureVault } = restart();
  await secureVault.put("vexa:mine", "key");
  const records = await open("norvane-vault");
  await done(records.put(await done(records.get("vexa:mine")), "vexa:other"));
  expect(await secureVault.get("vexa:other")).toBeNull();
  expect(await secureVault.get("vexa:mine")).toBe("key");

  await done((await open("norvane-keys")).clear());
  const next = restart();
  expect(await next.secureVault.get("vexa:mine")).toBeNull();
  await next.secureVault.put("vexa:mine", "new key");
  expect(await next.secureVault.get("vexa:mine")).toBe("new key");
});

test("the browser is asked to keep the data at the first write and at each later startup, but not for visitors", async () => {
  // The browser never answers, and nothing waits for it.
  const persist = jest.fn(() => new Promise<boolean>(() => {}));
  const navigator = { storage: { persist } };
  Object.defineProperty(globalThis, "navigator", { configurable: true, value: navigator });
  await done((await open("norvane-vault")).clear());
  const { secureVault } = restart();
  await secureVault.status();
  expect(persist).not.toHaveBeenCalled();
  await secureVault.put("kelv:a", "1");
  await secureVault.put("kelv:a", "2");
  expect(persist).toHaveBeenCalledTimes(1);
  await restart().secureVault.status();
  expect(persist).toHaveBeenCalledTimes(2);
});
