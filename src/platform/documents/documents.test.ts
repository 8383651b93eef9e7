/*
 * Runs the document store through appending, overwriting, listing and deleting. The tests share
 * one store, so each uses paths of its own.
 */
import { documents } from "./";

test("appended text is saved in order, even if the appends run at the same time", async () => {
  const lines = Array.from({ length: 12 }, (_, line) => `line ${line} ä\n`);
  await Promise.all(lines.map((line) => documents.append("LOG/a.log", line)));
  expect(await documents.read("LOG/a.log")).toBe(lines.join(""));
  expect(await documents.size("LOG/a.log")).toBe(Buffer.byteLength(lines.join("")));

  await documents.write("LOG/a.log", "new");
  await documents.append("LOG/a.log", "er");
  expect(await documents.read("LOG/a.log")).toBe("newer");
});

test("a folder lists only its own files, and a deleted file is gone", async () => {
  // "BB/3.log" also starts with "B", so matching names by a bare prefix would list it.
  for (const path of ["B/1.log", "B/2.log", "BB/3.log", "4.log"]) {
    await documents.append(path, "x");
    await documents.append(path, "y");
  }
  await documents.delete("B/1.log");
  expect(await documents.list("B/")).toEqual(["2.log"]);
  expect(await documents.list("none/")).toEqual([]);
  expect(await documents.size("B/1.log")).toBeUndefined();
  await expect(documents.read("B/1.log")).rejects.toThrow("no file");
});
