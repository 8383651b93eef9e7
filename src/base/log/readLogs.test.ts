/*
 * Writes records with `handleLog` and reads them back, to check that both sides agree on the
 * format.
 */
import { documents } from "@/platform/documents";
import { handleLog } from "./handleLog";
import { readAllLogs, readNewestLog } from "./readLogs";

test("records are read back, newest first, even if they contain the log's own marker", async () => {
  // The date outranks the number, so this isn't the current file.
  await documents.write("LOG/log-06-03-2025(2).log", "older");
  await documents.write(
    "LOG/log-07-03-2025.log",
    "LOG | 10:00:00:000 | INFO | MAIN_NET: cut off\n",
  );
  // Contains both `LOG | ` and `: `, which mustn't split the entry or shift its body.
  await handleLog.info("07-03-2025", { url: "/1", payload: "a: b LOG | c", networkMode: "Home" });
  await handleLog.error("07-03-2025", { url: "/2", error: "no", networkMode: "MAIN_NET" });
  const entries = await readNewestLog();
  expect(entries.map(({ isError, body }) => [isError, body])).toEqual([
    [true, { url: "/2", error: "no" }],
    [false, { url: "/1", payload: "a: b LOG | c" }],
    [false, "cut off"],
  ]);
  expect(entries[1]?.title).toMatch(/^LOG \| [\d:]+ \| INFO \| Home$/);
  expect(await readAllLogs()).toMatch(/older\n\n[^]*"\/2"[^]*\n\n$/);
});
