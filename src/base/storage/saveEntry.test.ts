/*
 * Checks what `saveEntry` leaves in the store and on the device when writes succeed, fail, or fail
 * after saving. `createNoteStore` builds a real persisted store on a fake device, which holds back
 * each write until the test calls `answer`. `watch` records how each promise ended, so a test can
 * compare promises, store and device at any point between two answers. The order matters: a test
 * starts its writes, then answers them in the order in which the device received them.
 */
import { createPersistedStore } from "./persistedStore";
import { entryIn, saveEntry } from "./saveEntry";

type Note = { txid: string };
type NoteStore = { notes: Record<string, Note> };

const note = (txid: string): Note => ({ txid });
/**
 * `setImmediate` fires after the promise callbacks that are already due, so a chain of them has
 * run to its end by then.
 */
const turn = () => new Promise(setImmediate);

/** A store on a device that finishes a write only when `answer` tells it to. */
async function createNoteStore(notes: NoteStore["notes"] = {}) {
  let onDevice = JSON.stringify({ state: { notes }, version: 0 });
  // One function for each write that the device has received but not answered, oldest first.
  const asked: ((error?: Error) => void)[] = [];
  const store = createPersistedStore<NoteStore>(
    {
      name: "notes",
      saved: (state) => state,
      stateStorage: {
        getItem: async () => onDevice,
        setItem: (_, text) =>
          new Promise((resolve, reject) => {
            asked.push((error) => {
              // "full" leaves the old text in place. Both "ok" and "late" store the new one,
              // although "late" then rejects.
              if (error?.message !== "full") onDevice = text;
              if (error) reject(error);
              else resolve();
            });
          }),
      },
    },
    () => ({ notes: {} }),
  );
  await store.persist.whenLoaded();
  const entry = (name: string) => entryIn(store, "notes", name);
  return {
    write: (name: string, written: Note) => saveEntry(store.persist, entry(name), written),
    put: (name: string, written: Note) => entry(name).put(written),
    /**
     * How the device responds to its next writes, one after another. "full": nothing is saved. "late": the write fails
     * after everything was saved.
     */
    answer: async (...answers: ("ok" | "full" | "late")[]) => {
      for (const answer of answers) {
        // The store asks for its next write only after the previous one has ended, so that request
        // has to arrive before it can be answered. An answer without a waiting write throws, which
        // fails the test.
        await turn();
        asked.shift()!(answer === "ok" ? undefined : new Error(answer));
      }
      await turn();
    },
    notes: () => store.getState().notes,
    onDevice: () => (JSON.parse(onDevice) as { state: NoteStore }).state.notes,
  };
}
type Opened = Awaited<ReturnType<typeof createNoteStore>>;

/** The current state of each write. */
function watch(...writes: Promise<void>[]): string[] {
  // The array is changed in place, so a test can keep it and compare it again after each answer.
  const states = writes.map(() => "in progress");
  const end = (index: number, state: string) => void (states[index] = state);
  for (const [index, write] of writes.entries()) {
    write.then(
      () => end(index, "written"),
      (error: Error) => end(index, error.message),
    );
  }
  return states;
}

// With real timers, a store would retry a failed write after a few seconds.
beforeAll(() => jest.useFakeTimers({ doNotFake: ["setImmediate", "queueMicrotask", "nextTick"] }));
beforeEach(() => jest.spyOn(console, "error").mockReturnValue());
afterEach(() => jest.restoreAllMocks());

test("saving an entry ends once it's on the device, and not before", async () => {
  const noteStore = await createNoteStore();
  const states = watch(noteStore.write("a", note("1")));
  await turn();
  expect([states, noteStore.notes(), noteStore.onDevice()]).toEqual([
    ["in progress"],
    { a: note("1") },
    {},
  ]);
  await noteStore.answer("ok");
  expect([states, noteStore.onDevice()]).toEqual([["written"], { a: note("1") }]);
});

test.each<[string, NoteStore["notes"]]>([
  ["having no entry", {}],
  ["the earlier value", { a: note("0"), b: note("9") }],
])("if a value can't be written, the store goes back to %s", async (_, before) => {
  const noteStore = await createNoteStore(before);
  const states = watch(noteStore.write("a", note("1")));
  await noteStore.answer("full");
  // The store already has its earlier value, but the promise is still open: `saveEntry` waits for
  // the write that puts this value on the device, too. If that write also fails, the first error
  // is the one reported.
  expect([states, noteStore.notes()]).toEqual([["in progress"], before]);
  await noteStore.answer("full");
  expect([states, noteStore.notes(), noteStore.onDevice()]).toEqual([["full"], before, before]);
});

test("a late failure doesn't undo changes made since", async () => {
  const noteStore = await createNoteStore({ a: note("0") });
  // Both values are set before the queued write starts, so they share one write, and its failure
  // rejects both promises.
  const states = watch(noteStore.write("a", note("1")), noteStore.write("b", note("2")));
  await turn();
  noteStore.put("a", note("3"));
  noteStore.put("c", note("4"));
  await noteStore.answer("full", "ok");
  expect(states).toEqual(["full", "full"]);
  // "a" holds 3 by now, not the 1 that failed, so it's left alone. "b" still holds the failed
  // value and is removed. That removal joins the write already queued for 3 and 4, which is why
  // two answers are enough.
  expect(noteStore.notes()).toEqual({ a: note("3"), c: note("4") });
});

const twice = (noteStore: Opened) => [
  noteStore.write("a", note("1")),
  noteStore.write("a", note("2")),
];
const onceAndLater = async (noteStore: Opened) => {
  const first = noteStore.write("a", note("1"));
  // The first write reaches the device with value 1 before value 2 is set, so the two values need
  // separate writes.
  await turn();
  return [first, noteStore.write("a", note("2"))];
};

// The entry starts as 0. When value 1 fails while value 2 is in the store, nothing is restored
// yet, but the write of 2 now has 0 to go back to instead of 1. If 2 fails as well, the entry
// therefore returns to 0. If 1 was saved first, a failure of 2 returns to 1. The last answer,
// "ok", is for the restoring write, except in the fourth case, where it's for value 2 itself.
test.each([
  ["both values are in one write that fails", twice, ["full", "ok"], ["full", "full"], "0"],
  ["both writes fail", onceAndLater, ["full", "full", "ok"], ["full", "full"], "0"],
  ["the second write fails", onceAndLater, ["ok", "full", "ok"], ["written", "full"], "1"],
  ["the first write fails", onceAndLater, ["full", "ok"], ["full", "written"], "2"],
] as const)(
  "an entry written twice keeps the last value that was saved if %s",
  async (_, begin, answers, ends, left) => {
    const noteStore = await createNoteStore({ a: note("0") });
    const states = watch(...(await begin(noteStore)));
    await noteStore.answer(...answers);
    expect([states, noteStore.notes(), noteStore.onDevice()]).toEqual([
      ends,
      { a: note(left) },
      { a: note(left) },
    ]);
  },
);

test("a value that the device saved despite an error is removed before the error is reported", async () => {
  const noteStore = await createNoteStore();
  const states = watch(noteStore.write("a", note("1")));
  await noteStore.answer("late");
  // The device holds the value although its write failed. The promise stays open until the removal
  // has been written as well.
  expect([states, noteStore.onDevice()]).toEqual([["in progress"], { a: note("1") }]);
  await noteStore.answer("ok");
  expect([states, noteStore.onDevice()]).toEqual([["late"], {}]);
});
