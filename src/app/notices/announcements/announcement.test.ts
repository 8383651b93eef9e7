/*
 * Checks which dismissals survive loading, how the list of them is limited, and how image URLs are
 * marked. The store tests go through `openStore`, which puts a saved value into storage and then
 * loads a fresh copy of the store module, much as an app start would.
 */
import { storage } from "@/base/storage/storage";
import { announcementImageUri, isAnnouncementDismissed } from "./announcement";
import type * as StoreModule from "./useAnnouncementStore";

const openStore = async (saved: string | null) => {
  if (saved === null) await storage.removeItem("announcement-store");
  else await storage.setItem("announcement-store", saved);
  // The store is created when its module is evaluated. Resetting the registry after the data is in
  // place makes the next `require` build a new store from it, instead of returning the one from
  // the previous case.
  jest.resetModules();
  const { useAnnouncementStore } = require("./useAnnouncementStore") as typeof StoreModule;
  await useAnnouncementStore.persist.whenLoaded();
  return useAnnouncementStore;
};

const once = (id: string) => ({ id, frequency: "once" });

// A list without networks ends up under MAIN_NET, plain IDs get the frequency "once", and a value
// that isn't a list, such as `Mine: 7`, becomes an empty one.
test.each([
  ["nothing", null, {}],
  ["only ids", { state: { dismissedIds: ["a", "b"] } }, { MAIN_NET: [once("a"), once("b")] }],
  [
    "ids by network",
    { state: { dismissedIds: { MAIN_NET: ["a"], Mine: 7 } }, version: 1 },
    { MAIN_NET: [once("a")], Mine: [] },
  ],
  [
    "entries without networks",
    { state: { dismissed: [{ id: "a", frequency: "every_open" }] }, version: 2 },
    { MAIN_NET: [{ id: "a", frequency: "every_open" }] },
  ],
  [
    "the current format",
    { state: { dismissed: { Mine: [once("a")] } }, version: 3 },
    { Mine: [once("a")] },
  ],
])(
  "dismissed announcements are loaded from every format that was ever saved: %s",
  async (_, saved, dismissed) => {
    const store = await openStore(saved && JSON.stringify(saved));
    expect(store.getState().dismissed).toEqual(dismissed);
  },
);

test("each dismissed announcement is saved once, and each network keeps its newest 200", async () => {
  const store = await openStore(null);
  const { dismiss } = store.getState();
  dismiss("MAIN_NET", "first", "once");
  // With "first", these 199 IDs fill the list to exactly 200. Dismissing "first" again with
  // another frequency replaces its entry and moves it to the end, so the length stays the same.
  for (let id = 0; id < 199; id += 1) dismiss("MAIN_NET", id, "once");
  dismiss("MAIN_NET", "first", "every_open");
  expect(store.getState().dismissed.MAIN_NET).toHaveLength(200);
  expect(store.getState().dismissed.MAIN_NET?.at(-1)).toEqual({
    id: "first",
    frequency: "every_open",
  });
  // One more entry pushes out the oldest, which is now 0. "first" is still in the list, but as
  // "every_open", so asking about it with "once" gives false.
  dismiss("MAIN_NET", "last", "once");
  const entries = store.getState().dismissed.MAIN_NET ?? [];
  const isDismissed = (id: string | number) =>
    isAnnouncementDismissed({ id, message: "", display_frequency: "once" }, entries);
  expect([isDismissed(0), isDismissed(1), isDismissed("first"), isDismissed("last")]).toEqual([
    false,
    true,
    false,
    true,
  ]);

  dismiss("constructor", "x");
  expect(store.getState().dismissed.constructor).toEqual([{ id: "x", frequency: undefined }]);
});

test.each([
  ["https://a.test/p.png", "https://a.test/p.png?announcement_id=7"],
  ["https://a.test/p.png?w=1#top", "https://a.test/p.png?w=1&announcement_id=7#top"],
])("the announcement's id is added to the image URL %s", (url, marked) => {
  expect(announcementImageUri(url, 7)).toBe(marked);
});
