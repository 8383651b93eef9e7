import type { AppInfo } from "./types";

/** The facility as another page, or the next start, of the same installation has it. */
function openPage(): AppInfo {
  let page: { appInfo: AppInfo } | undefined;
  jest.isolateModules(() => (page = require("./")));
  return page!.appInfo;
}

test("two pages that ask for the first time at once get one device id, and so does the next start", async () => {
  const ids = await Promise.all([openPage().deviceId(), openPage().deviceId()]);
  expect(ids[0]).toMatch(/^[0-9a-f]{16}$/);
  expect(new Set([...ids, await openPage().deviceId()]).size).toBe(1);
});

test("the id stays when the user clears the browser's data while the app is open", async () => {
  const page = openPage();
  const id = await page.deviceId();
  // The page lets go of its database as soon as another wants to delete it.
  await new Promise((resolve) => {
    indexedDB.deleteDatabase("norvane-storage").onsuccess = resolve;
  });
  expect(await page.deviceId()).toBe(id);
  expect(await openPage().deviceId()).toBe(id);
});

test("a device store that fails gives no other id, which would make every passcode wrong", async () => {
  const page = openPage();
  const id = await page.deviceId();
  const open = jest.spyOn(indexedDB, "open").mockImplementation(() => {
    throw new Error("device busy");
  });
  const next = openPage();
  await expect(next.deviceId()).rejects.toThrow("device busy");
  open.mockRestore();
  expect(await next.deviceId()).toBe(id);
});
