import { browserTable } from "./table";

test("a browser that never answers is asked anew", async () => {
  jest.useFakeTimers({ doNotFake: ["setImmediate", "queueMicrotask", "nextTick"] });
  jest.spyOn(indexedDB, "open").mockReturnValueOnce({} as IDBOpenDBRequest);
  const table = browserTable("silent");
  const read = table.get("name");
  jest.advanceTimersByTime(10_000);
  await expect(read).rejects.toThrow("does not answer");
  jest.useRealTimers();

  await table.set("name", "Ada");
  expect(await table.get("name")).toBe("Ada");
});
