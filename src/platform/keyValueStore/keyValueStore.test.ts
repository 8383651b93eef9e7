// Tests the phone's implementation, on a store with the phone's limit.
import type { KeyValueStore } from "./types";

/**
 * Jest moves `jest.mock` to the top and lets its factory use outer variables only if their names
 * start with "mock".
 */
const mockRows = new Map<string, string>();
const mockRead = (key: string) => {
  const text = mockRows.get(key) ?? null;
  // Only reading checks the limit, so a row that is too big is saved without an error and fails
  // later, as on Android.
  if (text !== null && Buffer.byteLength(text) > 2_000_000) throw new Error("Row too big to fit");
  return text;
};

jest.mock("@react-native-async-storage/async-storage", () => ({
  getItem: async (key: string) => mockRead(key),
  multiGet: async (keys: string[]) => keys.map((key) => [key, mockRead(key)]),
  multiSet: async (rows: [string, string][]) => {
    // Like the phone's store, this can't keep half of a surrogate pair.
    for (const [key, text] of rows) mockRows.set(key, Buffer.from(text).toString());
  },
  multiRemove: async (keys: string[]) => keys.forEach((key) => mockRows.delete(key)),
  getAllKeys: async () => [...mockRows.keys()],
}));

/**
 * Unlike an import, `require` stays below the rows that the mock needs. The full file name selects
 * the phone's version.
 */
const { keyValueStore } = require("./index.ts") as { keyValueStore: KeyValueStore };

test("a text too long for one row on the phone is read back unchanged, and no old rows are left over", async () => {
  // The repeated text has 11 UTF-16 units but 16 bytes, which makes about 4.8 MB in total.
  const long = `-${"🔑 Zürich 金".repeat(300_000)}`;
  // The lengths go up and down, so that a shorter text has to remove the extra rows of a longer
  // one.
  for (const text of ["{}", long, long.slice(0, 700_000), "{}", long]) {
    await keyValueStore.setItem("user-storage", text);
    // Comparing first keeps a failure from printing millions of characters.
    expect((await keyValueStore.getItem("user-storage")) === text).toBe(true);
    expect(await keyValueStore.keys()).toEqual(["user-storage"]);
  }
  await keyValueStore.setItem("user-storage", "{}");
  expect([...mockRows]).toEqual([["user-storage", "{}"]]);
  await keyValueStore.setItem("user-storage", long);
  await keyValueStore.removeItem("user-storage");
  expect(mockRows.size).toBe(0);
  // Written in an earlier run of the app.
  for (const row of ["old", "old#part0", "old#part1"]) mockRows.set(row, "#parts 2");
  await keyValueStore.removeItem("old");
  expect(mockRows.size).toBe(0);
});
