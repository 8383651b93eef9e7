import type { AppInfo } from "./types";

/** `appInfo` as seen by another page of the same installation, or by the same page after a reload. */
function openPage(): AppInfo {
  let page: { appInfo: AppInfo } | undefined;
  jest.isolateModules(() => (page = require("./")));
  return page!.appInfo;
}

test("two pages that request the device id at the same time get the same one, and so does a later page", async () => {
  const ids = await Promise.all([openPage().deviceId(), openPage().deviceId()]);
  expect(ids[0]).toMatch(/^[0-9a-f]{16}$/);
  expect(new Set([...ids, await openPage().deviceId()]).size).toBe(1);
});

test("the device id stays the same if the user clears the browser's data while the app is open", async () => {
  const page = openPage();
  const id = await page.deviceId();
  // The page closes its database as soon as another page wants to delete it.
  await new Promise((resolve) => {
    indexedDB.deleteDatabase("norvane-storage").onsuccess = resolve;
  });
  expect(await page.deviceId()).toBe(id);
  expect(await openPage().deviceId()).toBe(id);
});

test("if the database can't be opened, requesting the device id fails instead of creating a new one", async () => {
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
