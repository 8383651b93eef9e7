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

test("a record moved to another id can't be decrypted", async () => {
  const { secureVault } = restart();
  await secureVault.put("vexa:mine", "key");
  const records = await open("norvane-vault");
  await done(records.put(await done(records.get("vexa:mine")), "vexa:other"));
  await expect(secureVault.get("vexa:other")).rejects.toThrow("operation");
  expect(await secureVault.get("vexa:mine")).toBe("key");
});

test("the browser is asked only once to keep the data, at the first write, which doesn't wait for the answer", async () => {
  const persist = jest.fn(() => new Promise<boolean>(() => {}));
  const navigator = { storage: { persist } };
  Object.defineProperty(globalThis, "navigator", { configurable: true, value: navigator });
  const { secureVault } = restart();
  await secureVault.get("kelv:a");
  expect(persist).not.toHaveBeenCalled();
  await secureVault.put("kelv:a", "1");
  await secureVault.put("kelv:a", "2");
  expect(persist).toHaveBeenCalledTimes(1);
});
