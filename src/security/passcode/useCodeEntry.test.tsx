import { act, renderHook, waitFor } from "@testing-library/react";
import type { TextKey } from "@/i18n/keys";
import { useCodeEntry } from "./useCodeEntry";

const WRONG: TextKey = "settings:passcode.wrong";

function enter(options: Partial<Parameters<typeof useCodeEntry>[0]> = {}) {
  const answers: ((problem?: TextKey) => void)[] = [];
  const onRight = jest.fn();
  const check = () => new Promise<TextKey | undefined>((resolve) => answers.push(resolve));
  const { result } = renderHook(() => useCodeEntry({ size: 3, check, onRight, ...options }));
  const change = (code: string) => act(() => result.current.change(code));
  const answer = (at: number, problem?: TextKey) => act(async () => answers[at]!(problem));
  return { result, change, answer, onRight };
}

test("an answer counts only for the entry that it was asked for", async () => {
  const { result, change, answer, onRight } = enter();
  change("123");
  change("12");
  change("124");
  await answer(0);
  expect(onRight).not.toHaveBeenCalled();
  await answer(1);
  expect(onRight).toHaveBeenCalledWith("124");
  expect(result.current.isRight).toBe(true);
});

test.each([
  ["cleared", false, ""],
  ["kept", true, "12"],
])("what is edited after a wrong entry is %s", async (_, keepsEdits, left) => {
  const { result, change, answer } = enter({ keepsEdits });
  change("123");
  await answer(0, WRONG);
  expect(result.current.problem).toBe(WRONG);
  change("12");
  expect(result.current.problem).toBeUndefined();
  await act(() => new Promise((resolve) => setTimeout(resolve, 1050)));
  expect(result.current.code).toBe(left);
});

test("a check that fails is no right entry, and frees the field", async () => {
  const { result, change, onRight } = enter({ check: () => Promise.reject(new Error("busy")) });
  change("123");
  await waitFor(() => expect(result.current.problem).toBe("common:internalError"));
  await waitFor(() => expect(result.current.code).toBe(""), { timeout: 2000 });
  expect(onRight).not.toHaveBeenCalled();
});
