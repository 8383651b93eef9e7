/*
 * Describes what callers of `writeDown` can expect by comparing three things between a write and
 * the device's answers: the promise, the notes in the store and the notes on the device.
 * `openBook` collects unanswered writes, and `answer` ends them one by one with success or an
 * error. After a failure, the tests expect the earlier value back, unless the entry has a newer
 * one, and the error only once that correction has been attempted on the device.
 */
import { createPersistedStore } from "./persistedStore";
import { entryIn, writeDown } from "./writeDown";

type Note = { txid: string };
type Book = { notes: Record<string, Note> };

const note = (txid: string): Note => ({ txid });
/**
 * Lets promise callbacks that are due run before the test goes on.
 */
const turn = () => new Promise(setImmediate);

/** A store on a device that ends each write when it is told to. */
async function openBook(notes: Book["notes"] = {}) {
  let onDevice = JSON.stringify({ state: { notes }, version: 0 });
  const asked: ((error?: Error) => void)[] = [];
  const store = createPersistedStore<Book>(
    {
      name: "notes",
      saved: (state) => state,
      backEnd: {
        getItem: async () => onDevice,
        setItem: (_, text) =>
          new Promise((resolve, reject) => {
            // Each function keeps the text of its own request, so answering it later stores what
            // was asked for then, not what the store holds by now.
            asked.push((error) => {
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
    write: (name: string, written: Note) => writeDown(store.persist, entry(name), written),
    put: (name: string, written: Note) => entry(name).put(written),
    /** The device's answers to the writes that it is asked for, one after another; "late": it fails after all is kept. */
    answer: async (...answers: ("ok" | "full" | "late")[]) => {
      for (const answer of answers) {
        // Gives the next request time to arrive, as it may depend on how the previous one ended.
        await turn();
        // The answer's name becomes the error's message, which `watch` records. That's why a
        // failed write shows up as "full" or "late" in the expected states.
        asked.shift()!(answer === "ok" ? undefined : new Error(answer));
      }
      await turn();
    },
    notes: () => store.getState().notes,
    // The text is parsed again for each call, so the result shows the device at that moment and
    // can't be changed by the store.
    onDevice: () => (JSON.parse(onDevice) as { state: Book }).state.notes,
  };
}
type Opened = Awaited<ReturnType<typeof openBook>>;

/** How far each of the writes has come. */
function watch(...writes: Promise<void>[]): string[] {
  const states = writes.map(() => "under way");
  const end = (at: number, state: string) => void (states[at] = state);
  for (const [at, write] of writes.entries()) {
    // Handling the rejection here also keeps an expected failure from surfacing as an unhandled
    // one.
    write.then(
      () => end(at, "written"),
      (error: Error) => end(at, error.message),
    );
  }
  return states;
}

// A store tries a failed write again after some seconds.
beforeAll(() => jest.useFakeTimers({ doNotFake: ["setImmediate", "queueMicrotask", "nextTick"] }));
// `restoreAllMocks` removes this after each test, so it's set up again before the next.
beforeEach(() => jest.spyOn(console, "error").mockReturnValue());
afterEach(() => jest.restoreAllMocks());

test("it ends when the value is on the device, and not before", async () => {
  const book = await openBook();
  const states = watch(book.write("a", note("1")));
  await turn();
  // The store shows the value at once, while the device still has no notes. Screens may therefore
  // see a value that isn't saved yet.
  expect([states, book.notes(), book.onDevice()]).toEqual([["under way"], { a: note("1") }, {}]);
  await book.answer("ok");
  expect([states, book.onDevice()]).toEqual([["written"], { a: note("1") }]);
});

test.each<[string, Book["notes"]]>([
  ["nothing", {}],
  ["an earlier value", { a: note("0"), b: note("9") }],
])("a value that can't be written gives way to what stood there: %s", async (_, before) => {
  const book = await openBook(before);
  const states = watch(book.write("a", note("1")));
  await book.answer("full");
  // One failure is enough to bring the earlier notes back in the store, but the promise may not
  // end before the second answer.
  expect([states, book.notes()]).toEqual([["under way"], before]);
  await book.answer("full");
  expect([states, book.notes(), book.onDevice()]).toEqual([["full"], before, before]);
});

test("a device that fails late takes back nothing that has been written since", async () => {
  const book = await openBook({ a: note("0") });
  const states = watch(book.write("a", note("1")), book.write("b", note("2")));
  // The request with 1 and 2 has to be with the device before 3 and 4 are put, or they would
  // become part of the write that fails.
  await turn();
  book.put("a", note("3"));
  book.put("c", note("4"));
  await book.answer("full", "ok");
  expect(states).toEqual(["full", "full"]);
  // Only "b" is taken back, as nothing has replaced its failed value. The newer 3 and the
  // unrelated 4 stay.
  expect(book.notes()).toEqual({ a: note("3"), c: note("4") });
});

/**
 * Nothing is awaited between the two calls, so one write covers both, and the first "full" ends
 * both with an error.
 */
const twice = (book: Opened) => [book.write("a", note("1")), book.write("a", note("2"))];
const onceAndLater = async (book: Opened) => {
  const first = book.write("a", note("1"));
  // Without this pause, the two values would share a write, as in `twice`.
  await turn();
  return [first, book.write("a", note("2"))];
};

// Each row gives the device's answers, how the two promises end, and the note that must be left.
// With "ok", "full", "ok", for instance, 1 is saved, 2 fails and the last answer confirms the
// return to 1. A value that failed must not come back, so two failures lead to 0, not to 1.
test.each([
  ["in one write that fails", twice, ["full", "ok"], ["full", "full"], "0"],
  ["one after another, and both fail", onceAndLater, ["full", "full", "ok"], ["full", "full"], "0"],
  ["of which the second fails", onceAndLater, ["ok", "full", "ok"], ["written", "full"], "1"],
  ["of which the first fails", onceAndLater, ["full", "ok"], ["full", "written"], "2"],
] as const)("two values for one entry, %s", async (_, begin, answers, ends, left) => {
  const book = await openBook({ a: note("0") });
  const states = watch(...(await begin(book)));
  await book.answer(...answers);
  // Store and device must agree in the end, or a restart would show another note than before.
  expect([states, book.notes(), book.onDevice()]).toEqual([
    ends,
    { a: note(left) },
    { a: note(left) },
  ]);
});

test("a value that the device has kept in spite of its failure is gone before that is told", async () => {
  const book = await openBook();
  const states = watch(book.write("a", note("1")));
  await book.answer("late");
  // Ending the promise here would report a failure while the device still has the note, and a
  // restart would bring it back.
  expect([states, book.onDevice()]).toEqual([["under way"], { a: note("1") }]);
  await book.answer("ok");
  expect([states, book.onDevice()]).toEqual([["late"], {}]);
});
