/*
 * Runs the log against files in the `LOG` folder and checks what ends up in them: the format of
 * lines, the choice and deletion of files, and the redaction of files from earlier versions. Each
 * test calls `start` first, because the write queue and the one-time redaction pass live in module
 * variables. Files are prepared and read through the `documents` imported here, whereas failures
 * and delays must be injected through `device()`, after `start`, to reach the instance that the
 * log uses.
 */
import { documents } from "@/platform/documents";
import type * as log from "./handleLog";
import type * as legacyLogs from "./legacyLogs";

const DAY = "07-03-2025";
const record = { url: "/v1", payload: "", status: "200", error: "", networkMode: "MAIN_NET" };

/** Loads the log's modules again, as if the app had restarted. */
function start() {
  jest.resetModules();
  return {
    ...(require("./handleLog") as typeof log),
    ...(require("./legacyLogs") as typeof legacyLogs),
  };
}
/** The `documents` module that the log uses after that restart. */
const device = () => (require("@/platform/documents") as { documents: typeof documents }).documents;
const logFiles = async () => (await documents.list("LOG")).filter((name) => name.endsWith(".log"));

// The marker of a finished redaction pass has to go as well, or the tests of that pass would find
// it already done.
beforeEach(async () => {
  for (const name of await documents.list("LOG")) await documents.delete(`LOG/${name}`);
});

test("a record is logged as one redacted line, with its network mode in the header", async () => {
  const { handleLog } = start();
  const sent = { mnemonic: "a b", params: { apiKey: "k", amount: 5 } };
  const written = handleLog.error(DAY, {
    url: "/v1",
    payload: sent,
    status: "",
    networkMode: "TEST_NET_2",
    method: "kelvsnp_status",
  });
  // The line must still contain 5, since the record is copied before `handleLog.error` returns its
  // promise.
  sent.params.amount = 6;
  await written;
  await handleLog.info(DAY, { url: "/v2" });
  const [first, second, end] = (await documents.read(`LOG/log-${DAY}.log`)).split("\n");
  expect(first).toMatch(/^LOG \| \d\d:\d\d:\d\d:\d{3} \| ERROR \| TEST_NET_2: \{/);
  // `method` is left out of the line, and `networkMode` appears only in the header.
  expect(first?.slice(first.indexOf("{"))).toBe(
    '{"url":"/v1","payload":{"mnemonic":"*****","params":{"apiKey":"*****","amount":5}},"status":""}',
  );
  expect(second).toMatch(/ \| INFO \| : \{"url":"\/v2"\}$/);
  expect(end).toBe("");
});

test("records logged at the same time keep their order, and move to a new file when one is full", async () => {
  const { handleLog } = start();
  const length = JSON.stringify(record).length;
  // The URLs are one character shorter than the one in `record`, so the first record just fits.
  // Its line also has a header, which leaves no room for the second.
  await documents.write(`LOG/log-${DAY}.log`, "x".repeat(1_048_576 - length));
  const urls = ["/1", "/2", "/3"];
  await Promise.all(urls.map((url) => handleLog.info(DAY, { ...record, url })));
  expect(await logFiles()).toEqual([`log-${DAY}(1).log`, `log-${DAY}.log`]);
  expect(await documents.read(`LOG/log-${DAY}.log`)).toContain('"/1"');
  expect((await documents.read(`LOG/log-${DAY}(1).log`)).match(/"\/\d"/g)).toEqual([
    '"/2"',
    '"/3"',
  ]);
});

test.each([
  [600, `log-${DAY}(2).log`],
  [601, `log-${DAY}(3).log`],
])("if a file has 600 bytes left, a record of %i characters goes to %s", async (length, name) => {
  const { handleLog } = start();
  // There is no file (1): the next number is derived from the newest file's number, not from how
  // many files there are.
  await documents.write(`LOG/log-${DAY}.log`, "older");
  await documents.write(`LOG/log-${DAY}(2).log`, "x".repeat(1_048_576 - 600));
  // `{"url":""}` takes 10 characters, so 590 of padding make a record of 600. That reaches the
  // limit of 1,048,576 exactly, which is still allowed; 601 exceeds it.
  const padding = "p".repeat(length - JSON.stringify({ url: "" }).length);
  await handleLog.info(DAY, { url: padding });
  expect(await documents.read(`LOG/${name}`)).toContain(padding);
});

test("once there are seven files, the five oldest are deleted, by date rather than by name", async () => {
  const { handleLog } = start();
  const older = [
    "28-02-2025",
    "1-3-2025",
    "02-03-2025",
    "02-03-2025(1)",
    "02-03-2025(10)",
    "06-03-2025",
  ];
  for (const day of older) await documents.write(`LOG/log-${day}.log`, "older");
  await handleLog.info(DAY, record);
  // Only six files existed before this record, so nothing was deleted and its own file became the
  // seventh.
  expect(await logFiles()).toHaveLength(7);
  await handleLog.info(DAY, record);
  expect(await logFiles()).toEqual(["log-06-03-2025.log", `log-${DAY}.log`]);
});

test("files dated in the future don't suspend the size limit, and are deleted with the oldest ones", async () => {
  const { handleLog } = start();
  const ahead = ["01-01-2031", "02-01-2031"].map((day) => `log-${day}.log`);
  for (const name of ahead) await documents.write(`LOG/${name}`, "ahead");
  await documents.write(`LOG/log-${DAY}.log`, "x".repeat(1_048_576));
  await handleLog.info(DAY, record);
  // If the file from 2031 counted as the newest, its date would differ from `DAY`, and the full
  // file would be chosen again and again.
  expect(await logFiles()).toContain(`log-${DAY}(1).log`);
  for (const day of ["04-03-2025", "05-03-2025", "06-03-2025"]) {
    await documents.write(`LOG/log-${day}.log`, "older");
  }
  // Seven files exist by now. The five deleted are the two from 2031 and the three just added.
  await handleLog.info(DAY, record);
  expect(await logFiles()).toEqual([`log-${DAY}(1).log`, `log-${DAY}.log`]);
});

test("a failed write never reaches the caller, and later records are still logged", async () => {
  const { handleLog } = start();
  jest.spyOn(device(), "append").mockRejectedValueOnce(new Error("disk full"));
  await handleLog.info(DAY, { ...record, url: "/lost" });
  // JSON can't represent a bigint, so this record fails before it gets to the queue.
  await handleLog.info(DAY, { ...record, payload: 1n });
  await handleLog.info(DAY, { ...record, url: "/kept" });
  expect((await documents.read(`LOG/log-${DAY}.log`)).match(/"\/\w+"/g)).toEqual(['"/kept"']);
});

test("files from earlier versions are redacted once, before the first record is added", async () => {
  const line = (text: string) => `LOG | 14:03:27:051 | INFO | MAIN_NET: ${text}`;
  const old = [line('{"payload":{"passcode":"1"},"status":"200"}'), line('{"payl'), "no header {"];
  await documents.write(`LOG/log-${DAY}.log`, old.join("\n") + "\n");

  const first = start();
  let duringPass: Promise<void> | undefined;
  jest.spyOn(device(), "read").mockImplementationOnce(async (path) => {
    const text = await documents.read(path);
    // Awaiting this here would deadlock: the record waits for the pass, and the pass waits for
    // this read. The delay gives a line appended too early time to land in the file, where the
    // rewrite would then erase it.
    duringPass = first.handleLog.info(DAY, { ...record, url: "/second" });
    await new Promise((resolve) => setTimeout(resolve, 50));
    return text;
  });
  await first.handleLog.info(DAY, { ...record, url: "/first" });
  await duringPass;
  const lines = (await documents.read(`LOG/log-${DAY}.log`)).split("\n");
  expect(lines.slice(0, 3)).toEqual([
    line('{"payload":{"passcode":"*****"},"status":"200"}'),
    line("[legacy payload removed]"),
    "no header {",
  ]);
  expect(lines[3]).toContain('"/first"');
  expect(lines[4]).toContain('"/second"');

  // The first pass left its marker, so even after a restart this file keeps its passcode.
  await documents.write("LOG/log-1-1-2020.log", old[0]!);
  await start().sanitizeLegacyLogsOnce();
  expect(await documents.read("LOG/log-1-1-2020.log")).toBe(old[0]);
});

test("a file that couldn't be rewritten is retried at the next start", async () => {
  const old = 'LOG | 14:03:27:051 | INFO | : {"token":"1"}';
  await documents.write(`LOG/log-${DAY}.log`, old);
  const first = start();
  jest.spyOn(device(), "write").mockRejectedValueOnce(new Error("disk full"));
  await first.sanitizeLegacyLogsOnce();
  expect(await documents.read(`LOG/log-${DAY}.log`)).toBe(old);
  // Needs a restart, since `first` would only return its finished pass again.
  await start().sanitizeLegacyLogsOnce();
  expect(await documents.read(`LOG/log-${DAY}.log`)).toContain("*****");
});
