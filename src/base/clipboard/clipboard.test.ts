import { clipboard } from "@/platform/clipboard";
import { clipboardCopySensitive, clipboardPaste } from "./clipboard";

const write = jest.spyOn(clipboard, "write").mockResolvedValue(undefined);

test("a secret is marked as sensitive, and cleared from the clipboard 30 s after the last copy", async () => {
  jest.useFakeTimers();
  await clipboardCopySensitive("first");
  jest.advanceTimersByTime(20_000);
  await clipboardCopySensitive("second");
  jest.advanceTimersByTime(29_999);
  expect(write.mock.calls).toEqual([
    ["first", { sensitive: true }],
    ["second", { sensitive: true }],
  ]);
  jest.advanceTimersByTime(1);
  expect(write).toHaveBeenLastCalledWith("");
  jest.useRealTimers();
});

test("a clipboard that can't be read counts as empty", async () => {
  jest.spyOn(console, "error").mockImplementation(() => undefined);
  jest.spyOn(clipboard, "read").mockRejectedValueOnce(new Error("denied"));
  expect(await clipboardPaste()).toBe("");
});
