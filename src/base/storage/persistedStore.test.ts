/*
 * Takes stores through restarts, failing storage and damaged data, and compares the state in
 * memory with the text left in storage. A restart is imitated by creating a second store with the
 * same name, which loads what the first one wrote. The tests use different store names, because
 * storage isn't cleared between them. Storage failures come from spies that reject one call and
 * then let the real storage answer.
 */
import { createPersistedStore } from "./persistedStore";
import { storage } from "./storage";

type NameStore = { names: string[]; add(name: string): void };

const createNameStore = (name: string, more: { waitWhenDamaged?: boolean } = {}) =>
  createPersistedStore<NameStore, { names: string[] }>(
    { name, saved: ({ names }) => ({ names }), ...more },
    (set) => ({ names: [], add: (added) => set(({ names }) => ({ names: [...names, added] })) }),
  );

/**
 * A key without a text gives null, since the missing text is replaced by "null" before it's
 * parsed.
 */
const saved = async (name: string): Promise<unknown> =>
  JSON.parse((await storage.getItem(name)) ?? "null");

beforeEach(() => jest.spyOn(console, "error").mockImplementation(() => undefined));
afterEach(() => jest.restoreAllMocks());

test("changes are still there after a restart, even several in quick succession", async () => {
  const nameStore = createNameStore("kept");
  await nameStore.persist.whenLoaded();
  // The three changes come before the queued write gets its turn, so a single write saves all
  // three, and `flush` waits for that same write.
  for (const name of ["Ada", "Bo", "Cy"]) nameStore.getState().add(name);
  await nameStore.persist.flush();

  const again = createNameStore("kept");
  await again.persist.whenLoaded();
  expect(again.getState().names).toEqual(["Ada", "Bo", "Cy"]);
  expect(await saved("kept")).toEqual({ state: { names: ["Ada", "Bo", "Cy"] }, version: 0 });
});

test("on a first start, changes made before or right after the store loads are saved", async () => {
  const early = createNameStore("early");
  early.getState().add("Ada");
  const prompt = createNameStore("prompt");
  // The listener runs inside the status change to "ready". Its change is saved only because the
  // store subscribes its writer before it informs the listeners.
  prompt.persist.onStatus((status) => status === "ready" && prompt.getState().add("Bo"));
  await Promise.all([early.persist.whenLoaded(), prompt.persist.whenLoaded()]);
  // `whenLoaded` doesn't wait for writes in the background, so they get a moment to finish.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(await saved("early")).toMatchObject({ state: { names: ["Ada"] } });
  expect(await saved("prompt")).toMatchObject({ state: { names: ["Bo"] } });
});

test("while the device's storage fails, the saved state isn't overwritten, and it's read again later", async () => {
  const text = JSON.stringify({ state: { names: ["Ada"] }, version: 0 });
  await storage.setItem("failing", text);
  // Only the first read fails. The store reads again after 200 ms, so it's still "unreachable"
  // when the 50 ms below are over.
  jest.spyOn(storage, "getItem").mockRejectedValueOnce(new Error("device busy"));
  const nameStore = createNameStore("failing");
  expect(await nameStore.persist.whenLoaded(50)).toBe(false);
  expect(nameStore.persist.status()).toBe("unreachable");
  nameStore.getState().add("Eve");
  await expect(nameStore.persist.flush()).rejects.toThrow("not been loaded");
  expect(await storage.getItem("failing")).toBe(text);

  expect(await nameStore.persist.whenLoaded()).toBe(true);
  // "Eve" was added before the load succeeded, so the saved names replace that change.
  expect(nameStore.getState().names).toEqual(["Ada"]);
});

test.each(['{"state":{"na', '{"state":["Ada"]}', '{"state":null}', "[]"])(
  "a store copies damaged data before starting over, either immediately or once the user agrees: %s",
  async (text) => {
    await storage.setItem("damaged", text);
    await storage.setItem("guarded", text);
    const nameStore = createNameStore("damaged");
    const guarded = createNameStore("guarded", { waitWhenDamaged: true });
    await nameStore.persist.whenLoaded();
    expect(await storage.getItem("damaged.damaged")).toBe(text);
    expect(nameStore.getState().names).toEqual([]);

    expect(await guarded.persist.whenLoaded(50)).toBe(false);
    expect(guarded.persist.status()).toBe("damaged");
    expect(await storage.getItem("guarded")).toBe(text);
    // The copy was made before the status became "damaged". Discarding only starts the store over
    // and queues a write, which `flush` then waits for.
    guarded.persist.discardDamaged();
    await guarded.persist.flush();
    expect(await saved("guarded")).toEqual({ state: { names: [] }, version: 0 });
    expect(await storage.getItem("guarded.damaged")).toBe(text);
  },
);

test("a failed write is retried even if nothing else changes", async () => {
  const nameStore = createNameStore("rewritten");
  await nameStore.persist.whenLoaded();
  jest.spyOn(storage, "setItem").mockRejectedValueOnce(new Error("disk full"));
  // The timers are replaced before the change, so that the retry is scheduled on the fake clock.
  // `setImmediate` stays real, so that the rejected write can be handled first.
  jest.useFakeTimers({ doNotFake: ["setImmediate", "queueMicrotask", "nextTick"] });
  nameStore.getState().add("Ada");
  await new Promise(setImmediate);
  // This is exactly the store's delay before it writes again.
  jest.advanceTimersByTime(3000);
  jest.useRealTimers();
  await nameStore.persist.flush();
  expect(await saved("rewritten")).toEqual({ state: { names: ["Ada"] }, version: 0 });
});
