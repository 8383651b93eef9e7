/*
 * Drives `useHotUpdatePrompt` with a simulated update source: `report` changes what `read` returns
 * and then calls the captured listener, which makes the hook read again.
 */
import { act, renderHook } from "@testing-library/react";
import { updates } from "@/platform/updates";
import type { UpdateReport } from "@/platform/updates/types";
import { useAppLockStore } from "@/security/lock/useAppLockStore";
import { useHotUpdatePrompt } from "./useHotUpdatePrompt";

test("only test builds offer downloaded updates, once each, and never while locked", () => {
  let tell = () => {};
  jest.spyOn(updates, "onChange").mockImplementation((listener?: () => void) => {
    // Keeps the hook's listener, so that `tell` can signal a change later.
    tell = listener ?? tell;
    return () => undefined;
  });
  const read = jest.spyOn(updates, "read") as jest.SpyInstance<UpdateReport>;
  const report = (channel: string, downloaded: UpdateReport["downloaded"]) =>
    act(() => {
      read.mockReturnValue({ channel, pending: true, downloaded });
      tell();
    });
  const { result } = renderHook(useHotUpdatePrompt);

  report("preview", { id: "first" });
  expect(result.current.visible).toBe(false);
  act(() => useAppLockStore.setState({ isLocked: false }));
  expect(result.current.visible).toBe(true);
  act(() => result.current.dismiss());
  expect(result.current.visible).toBe(false);
  // Without an ID, the creation time identifies the update. It differs from the dismissed "first",
  // so the prompt appears again.
  report("preview", { createdAt: new Date(0) });
  expect(result.current.visible).toBe(true);
  // The ID is new here as well; the channel alone keeps the prompt hidden.
  report("production", { id: "third" });
  expect(result.current.visible).toBe(false);
});
