import { act, renderHook } from "@testing-library/react";
import { privateKeyToAddress } from "viem/accounts";
import { useEVMHistoryAuthHeader } from "./historyHeaders";

const keys = { ada: `0x${"5b".repeat(32)}`, bo: `0x${"5c".repeat(32)}` } as const;

test("a history signature is reused when the user returns to a screen, renewed when it's due, and never used for another wallet", async () => {
  jest.useFakeTimers({ now: 0 });
  const { result, rerender } = renderHook(
    ({ of, isWanted }: { of: keyof typeof keys; isWanted: boolean }) =>
      useEVMHistoryAuthHeader(
        isWanted ? keys[of] : undefined,
        privateKeyToAddress(keys[of]),
        "relay.example",
      ),
    { initialProps: { of: "ada", isWanted: true } },
  );
  const pass = (seconds: number) => act(() => jest.advanceTimersByTimeAsync(seconds * 1000));
  const signedAt = () =>
    Date.parse(/issuedAt=([^;]+)/.exec(result.current ?? "")?.[1] ?? "") / 1000;
  await pass(60);
  rerender({ of: "ada", isWanted: false });
  await pass(60);
  rerender({ of: "ada", isWanted: true });
  await pass(119);
  expect(signedAt()).toBe(0);
  await pass(2);
  expect(signedAt()).toBe(240);
  await pass(240);
  expect(signedAt()).toBe(480);
  // Timers stand still while the device sleeps.
  jest.setSystemTime(3_600_000);
  await pass(10);
  expect(signedAt()).toBeGreaterThan(3600);

  for (const of of ["bo", "ada"] as const) {
    rerender({ of, isWanted: true });
    expect(result.current).toBeUndefined();
    await pass(1);
    expect(signedAt()).toBeGreaterThan(3600);
  }
});
