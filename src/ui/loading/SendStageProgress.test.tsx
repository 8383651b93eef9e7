/*
 * Checks the timing of the staged progress with fake timers, which also control `Date.now()`. Each
 * test renders the component through `show`, moves the payment on with `change`, lets time run
 * with `pass`, and then reads the headline or counts the calls of the callback.
 */
import { act, render, screen } from "@testing-library/react";
import { SendStageProgress } from "./SendStageProgress";

const stages = ["make", "sign", "send"].map((key) => ({ key, label: key, title: `Now ${key}` }));

beforeEach(() => void jest.useFakeTimers());
afterEach(() => void jest.useRealTimers());

async function show(currentStep: number, list = stages) {
  const onAllStagesShown = jest.fn();
  const view = (step: number, of = list) => (
    <SendStageProgress
      stages={of}
      currentStep={step}
      subtitle="Keep the app open"
      onAllStagesShown={onAllStagesShown}
    />
  );
  const { rerender } = render(view(currentStep, list));
  // Waits until the device has reported its reduce-motion setting.
  await act(async () => undefined);
  return {
    onAllStagesShown,
    // Renders into the same tree, so the stage on screen and its start time survive, as they do
    // when a payment moves on.
    change: (step: number, of = list) => rerender(view(step, of)),
    headline: () => screen.getByRole("heading").textContent,
  };
}
/**
 * The timer for the next stage is only set once React has rendered the current one, at the end of
 * `act`. Three stages therefore need three calls with 1000, not one with 3000.
 */
const pass = (ms: number) => act(() => jest.advanceTimersByTime(ms));

test("a payment that finishes immediately still shows each stage for a second", async () => {
  const { headline, onAllStagesShown } = await show(3);
  for (const { title } of stages) {
    expect(headline()).toBe(title);
    pass(999);
    expect(headline()).toBe(title);
    pass(1);
  }
  expect(headline()).toBe("Transaction Submitted");
  expect(onAllStagesShown).toHaveBeenCalledTimes(1);
});

test("setting the clock back doesn't delay the end of a payment", async () => {
  const { change, onAllStagesShown } = await show(0);
  jest.setSystemTime(Date.now() - 3_600_000);
  change(3);
  for (const _ of stages) pass(1000);
  expect(onAllStagesShown).toHaveBeenCalledTimes(1);
});

test("a slow stage stays on the screen, and a retry starts over at the first stage", async () => {
  const { headline, change, onAllStagesShown } = await show(0);
  pass(60_000);
  expect(headline()).toBe("Now make");
  expect(screen.getByText("92%")).toBeTruthy();
  change(2);
  // The first stage has had its second long ago, so no time is left to wait, but the change still
  // goes through a timer.
  pass(0);
  pass(1000);
  expect(headline()).toBe("Now send");
  change(0);
  expect(headline()).toBe("Now make");
  change(3);
  pass(1000);
  pass(1000);
  pass(1000);
  expect(onAllStagesShown).toHaveBeenCalledTimes(1);
  change(0);
  change(3);
  expect(headline()).toBe("Now make");
});

test("a single stage is shown as done immediately, and keeps its headline", async () => {
  const { headline, change, onAllStagesShown } = await show(0, stages.slice(0, 1));
  change(1);
  expect(headline()).toBe("Now make");
  expect(screen.getByText("100%")).toBeTruthy();
  expect(onAllStagesShown).toHaveBeenCalledTimes(1);
});
