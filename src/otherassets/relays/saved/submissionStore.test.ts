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
/** A string that has this length as JSON. */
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

test("a request is split between whole characters, and replacing or removing it deletes all its chunks", async () => {
  await saveGaslessSubmission(key, textOf(801, "😀"));
  expect((await storedChunks()).map((chunk) => Array.from(chunk).length)).toEqual([400, 400, 1]);
  expect(await readGaslessSubmission(key)).toBe(textOf(801, "😀"));
  await saveGaslessSubmission(key, "new");
  expect(await storedChunks()).toEqual(['"new"']);
  await removeGaslessSubmission(key);
  expect(await storedChunks()).toEqual([]);
  expect(await readGaslessSubmission(key)).toBeNull();
});

test("the previous request stays if the new one is too long or can't be saved", async () => {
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
])("a request can't be read but can be replaced if its manifest is %s", async (manifest) => {
  await secureStore.setItem(key, manifest);
  await expect(readGaslessSubmission(key)).rejects.toThrow(UNAVAILABLE);
  await saveGaslessSubmission(key, "new");
  expect(await readGaslessSubmission(key)).toBe("new");
});

test("a request can be replaced if the browser has lost its encryption key", async () => {
  await saveGaslessSubmission(key, "old");
  const lost = new DOMException("", "OperationError");
  const getItem = jest.spyOn(secureStore, "getItem").mockRejectedValue(lost);
  await expect(readGaslessSubmission(key)).rejects.toThrow(UNAVAILABLE);
  await saveGaslessSubmission(key, "new");
  getItem.mockRestore();
  expect(await readGaslessSubmission(key)).toBe("new");
});

test("a sender has one key, whatever the case of the address, and only one run at a time can lock it", () => {
  const [place, again] = ["0xAb", "0xab"].map((sender) =>
    transferSubmissionKey("MAIN_NET", "ethereum", sender),
  );
  expect(place).toBe(again);
  const release = acquireGaslessSubmissionLock(place!);
  expect(() => acquireGaslessSubmissionLock(again!)).toThrow("GASLESS_SUBMISSION_BUSY");
  release();
  acquireGaslessSubmissionLock(again!)();
});
