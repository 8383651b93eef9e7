import { act, render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState, type ReactNode } from "react";
import { Text } from "react-native";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { Button } from "../buttons/Button";
import { LayerHost } from "../layer/LayerHost";
import { ConfirmTransactionDrawer } from "../summary/ConfirmTransactionDrawer";
import { BottomSheetDrawer } from "./BottomSheetDrawer";

const METRICS = {
  frame: { x: 0, y: 0, width: 390, height: 844 },
  insets: { top: 0, bottom: 0, left: 0, right: 0 },
};

const Phone = ({ children }: { children: ReactNode }) => (
  <SafeAreaProvider initialMetrics={METRICS}>
    <LayerHost>{children}</LayerHost>
  </SafeAreaProvider>
);

test.each([
  ["a tap outside", () => userEvent.click(screen.getByTestId("bottom-sheet-backdrop"))],
  ["Escape", () => userEvent.keyboard("{Escape}")],
])("%s closes a sheet and calls `onClose` once", async (_, leave) => {
  const heard: string[] = [];
  function Owner() {
    const [isOpen, setIsOpen] = useState(true);
    const close = () => {
      heard.push("closed");
      setIsOpen(false);
    };
    return (
      <BottomSheetDrawer
        visible={isOpen}
        label="Assets"
        onClose={close}
        onChange={(index) => heard.push(String(index))}
      >
        <Text>KELV</Text>
      </BottomSheetDrawer>
    );
  }
  render(<Owner />, { wrapper: Phone });
  screen.getByRole("dialog", { name: "Assets" });
  await leave();
  await waitFor(() => expect(screen.queryByText("KELV")).toBeNull());
  expect(heard).toEqual(["0", "-1", "closed"]);
});

test("with `ownButtons`, a sheet ignores taps outside, and closes on Escape only while the buttons are ready", async () => {
  const onClose = jest.fn();
  const sheet = (ownButtons: "ready" | "resting") => (
    <Phone>
      <BottomSheetDrawer visible label="Amount" onClose={onClose} ownButtons={ownButtons}>
        <Text>KELV</Text>
      </BottomSheetDrawer>
    </Phone>
  );
  const { rerender } = render(sheet("resting"));
  await userEvent.keyboard("{Escape}");
  rerender(sheet("ready"));
  await userEvent.click(screen.getByTestId("bottom-sheet-backdrop"));
  // Closing a sheet takes a moment.
  await act(() => new Promise((resolve) => setTimeout(resolve, 400)));
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.keyboard("{Escape}");
  await waitFor(() => expect(onClose).toHaveBeenCalledTimes(1));
});

test("`onClose` is called even if the screen goes away while the sheet closes, but not if the owner closes it", async () => {
  const onClose = jest.fn();
  const sheet = (visible: boolean) => (
    <Phone>
      <BottomSheetDrawer visible={visible} label="Assets" onClose={onClose}>
        <Text>KELV</Text>
      </BottomSheetDrawer>
    </Phone>
  );
  const { rerender } = render(sheet(true));
  rerender(sheet(false));
  expect(screen.queryByText("KELV")).toBeNull();
  expect(onClose).not.toHaveBeenCalled();

  rerender(sheet(true));
  await userEvent.keyboard("{Escape}");
  rerender(<Phone>{null}</Phone>);
  expect(onClose).toHaveBeenCalledTimes(1);
});

describe("the final confirmation of a payment", () => {
  beforeEach(() => jest.useFakeTimers());
  afterEach(() => jest.useRealTimers());

  const pay = jest.fn();
  beforeEach(() => pay.mockClear());

  /** The caller leaves the sheet open after Confirm, as a slow caller would. */
  const drawer = (visible: boolean) => (
    <Phone>
      <ConfirmTransactionDrawer visible={visible} onClose={() => undefined} onConfirm={pay} />
    </Phone>
  );
  const confirm = () => act(() => screen.getByRole("button", { name: "Confirm" }).click());
  const later = () => act(() => jest.advanceTimersByTime(1000));

  test("only counts once, however often it is pressed, until the sheet opens again", () => {
    const { rerender } = render(drawer(true));
    confirm();
    confirm();
    expect(pay).not.toHaveBeenCalled();
    later();
    confirm();
    later();
    expect(pay).toHaveBeenCalledTimes(1);

    rerender(drawer(false));
    rerender(drawer(true));
    confirm();
    later();
    expect(pay).toHaveBeenCalledTimes(2);
  });

  test("closes again if a double tap on Confirm also pressed the button that opens the sheet", () => {
    function Owner() {
      const [isOpen, setIsOpen] = useState(true);
      return (
        <>
          <Button onPress={() => setIsOpen(true)}>Continue</Button>
          <ConfirmTransactionDrawer
            visible={isOpen}
            onClose={() => setIsOpen(false)}
            onConfirm={pay}
          />
        </>
      );
    }
    render(<Owner />, { wrapper: Phone });
    confirm();
    act(() => screen.getByRole("button", { name: "Continue" }).click());
    screen.getByRole("dialog");
    later();
    expect(screen.queryByRole("dialog")).toBeNull();
    expect(pay).toHaveBeenCalledTimes(1);
  });

  test("has no effect if the screen goes away before the payment begins", () => {
    const { unmount } = render(drawer(true));
    confirm();
    unmount();
    later();
    expect(pay).not.toHaveBeenCalled();
  });
});
