import type * as TableModule from "./table";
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

test("a page that stood still has not waited for an answer", async () => {
  jest.useFakeTimers({ doNotFake: ["setImmediate", "queueMicrotask", "nextTick"] });
  const read = browserTable("late").get("name");
  // What is due after a standstill comes all at once, before any answer.
  jest.runOnlyPendingTimers();
  await expect(read).resolves.toBeUndefined();
  jest.useRealTimers();
});

test("a page that was left writes nothing any more", async () => {
  const page = new EventTarget();
  const addEventListener = page.addEventListener.bind(page);
  Object.defineProperty(globalThis, "addEventListener", {
    configurable: true,
    value: addEventListener,
  });
  jest.resetModules();
  const table = (require("./table") as typeof TableModule).browserTable("left");
  await table.set("name", "Ada");
  page.dispatchEvent(new Event("pagehide"));
  void table.set("name", "old");
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(await table.get("name")).toBe("Ada");
});
