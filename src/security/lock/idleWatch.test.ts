import { appState } from "@/platform/appState";
import type { AppStateName } from "@/platform/appState/types";
import { createIdleWatch } from "./idleWatch";

const MINUTE = 60_000;
let notify: (state: AppStateName) => void = () => undefined;

function openWallet() {
  const lock = jest.fn();
  const watch = createIdleWatch(lock);
  watch.start();
  return { lock, used: watch.used };
}

beforeEach(() => {
  jest.useFakeTimers();
  jest.spyOn(appState, "onChange").mockImplementation((listener) => {
    notify = listener;
    return () => undefined;
  });
});
afterEach(() => jest.useRealTimers());

test("the wallet locks fifteen minutes after it was last used", () => {
  const { lock, used } = openWallet();
  jest.advanceTimersByTime(14 * MINUTE);
  used();
  jest.advanceTimersByTime(15 * MINUTE - 1);
  expect(lock).not.toHaveBeenCalled();
  jest.advanceTimersByTime(1);
  expect(lock).toHaveBeenCalled();
});

test.each([
  [10 * MINUTE - 1, false],
  [10 * MINUTE, true],
])("after %d ms in the background, the wallet is locked: %p", (away, isLocked) => {
  const { lock } = openWallet();
  notify("background");
  jest.advanceTimersByTime(away);
  notify("active");
  expect(lock).toHaveBeenCalledTimes(isLocked ? 1 : 0);
});

test("the wallet locks on the first touch after the device slept for hours, even though no timer ran", () => {
  const { lock, used } = openWallet();
  jest.setSystemTime(Date.now() + 480 * MINUTE);
  used();
  expect(lock).toHaveBeenCalled();
});
