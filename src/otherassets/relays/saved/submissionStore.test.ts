import { secureStore } from "@/platform/secureStore";
import { transferSubmissionKey } from "./transferKey";
import { acquireGaslessSubmissionLock } from "./submissionLock";
import {
  gaslessSubmissionKey,
  readGaslessSubmission,
  removeGaslessSubmission,
  saveGaslessSubmission,
} from "./submissionStore";

const key = gaslessSubmissionKey<string>("test");
/** A text that takes so many characters as JSON. */
const textOf = (length: number, character = "a") => character.repeat(length - 2);
const UNAVAILABLE = "GASLESS_SAVED_REQUEST_UNAVAILABLE";

const setItem = jest.spyOn(secureStore, "setItem");
beforeEach(async () => {
  await removeGaslessSubmission(key);
  setItem.mockClear();
});
const storedChunks = async () => {
  const names = setItem.mock.calls.map(([name]) => name).filter((name) => name !== key);
  const texts = await Promise.all(names.map((name) => secureStore.getItem(name)));
  return texts.filter((text) => text !== null);
};

test("a request is cut by characters, and what takes its place leaves nothing of it", async () => {
  await saveGaslessSubmission(key, textOf(801, "😀"));
  expect((await storedChunks()).map((chunk) => Array.from(chunk).length)).toEqual([400, 400, 1]);
  expect(await readGaslessSubmission(key)).toBe(textOf(801, "😀"));
  await saveGaslessSubmission(key, "new");
  expect(await storedChunks()).toEqual(['"new"']);
  await removeGaslessSubmission(key);
  expect(await storedChunks()).toEqual([]);
  expect(await readGaslessSubmission(key)).toBeNull();
});

test("one that is too long, or whose save is cut off, leaves the one before it", async () => {
  await saveGaslessSubmission(key, textOf(40_000));
  await expect(saveGaslessSubmission(key, textOf(40_001))).rejects.toThrow(UNAVAILABLE);
  setItem.mockRejectedValueOnce(new Error("full"));
  await expect(saveGaslessSubmission(key, "new")).rejects.toThrow("full");
  expect(await readGaslessSubmission(key)).toBe(textOf(40_000));
});

test.each([
  '{"generation":"a","chunks":0}',
  '{"generation":"a","chunks":101}',
  '{"generation":"x","chunks":1}',
  '{"generation":"a","chunks":1}',
  "{",
])("what lies under %s is lost, and gives way to the next", async (manifest) => {
  await secureStore.setItem(key, manifest);
  await expect(readGaslessSubmission(key)).rejects.toThrow(UNAVAILABLE);
  await saveGaslessSubmission(key, "new");
  expect(await readGaslessSubmission(key)).toBe("new");
});

test("a sender has one place, however his address is written, and one run at a time", () => {
  const [place, again] = ["0xAb", "0xab"].map((sender) =>
    transferSubmissionKey("MAIN_NET", "ethereum", sender),
  );
  expect(place).toBe(again);
  const release = acquireGaslessSubmissionLock(place!);
  expect(() => acquireGaslessSubmissionLock(again!)).toThrow("GASLESS_SUBMISSION_BUSY");
  release();
  acquireGaslessSubmissionLock(again!)();
});
