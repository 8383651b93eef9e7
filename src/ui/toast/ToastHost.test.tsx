import { act, fireEvent, render, screen } from "@testing-library/react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { toast } from "@/base/toast/toast";
import { ToastHost } from "./ToastHost";

const METRICS = {
  frame: { x: 0, y: 0, width: 390, height: 844 },
  insets: { top: 0, bottom: 0, left: 0, right: 0 },
};

test.each([
  ["300 ms after it closed if the user never touched it", false, 300],
  ["600 ms after it closed if the user touched it", true, 600],
])("a toast stops covering what's below it %s", (_, isTouched, goneAfter) => {
  jest.useFakeTimers();
  render(
    <SafeAreaProvider initialMetrics={METRICS}>
      <ToastHost />
    </SafeAreaProvider>,
  );
  act(() => toast.show({ type: "success", text1: "Saved" }));
  if (isTouched) {
    fireEvent.mouseDown(screen.getByText("Saved"));
    fireEvent.mouseUp(screen.getByText("Saved"));
  }
  act(() => toast.hide());
  act(() => jest.advanceTimersByTime(goneAfter - 1));
  screen.getByText("Saved");
  act(() => jest.advanceTimersByTime(1));
  expect(screen.queryByText("Saved")).toBeNull();
  jest.useRealTimers();
});
