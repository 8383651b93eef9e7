import { NavigationRouteContext, useRoute } from "@react-navigation/native";
import { act, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState } from "react";
import { Text, TextInput, View } from "react-native";
import { Button } from "../buttons/Button";
import { Dialog } from "./Dialog";
import { LayerHost } from "./LayerHost";

const press = (name: string) => userEvent.click(screen.getByRole("button", { name }));
const shownDialogs = () => screen.queryAllByRole("dialog").map((d) => d.getAttribute("aria-label"));

function Sheet() {
  const [isOpen, setIsOpen] = useState(false);
  const [isSure, setIsSure] = useState(false);
  return (
    <>
      <Button onPress={() => setIsOpen(true)}>Send</Button>
      {/* Mounted first, opened last. */}
      <Dialog visible={isSure} label="Sure?" onBack={() => setIsSure(false)}>
        <Text>Sure?</Text>
      </Dialog>
      <Dialog visible={isOpen} label="Amount" onBack={() => setIsOpen(false)}>
        <TextInput aria-label="Coins" />
        <Button onPress={() => setIsSure(true)}>Next</Button>
      </Dialog>
    </>
  );
}

test("the last dialog opened is on top, the only one that can be used, and the first to close on Escape", async () => {
  render(
    <LayerHost>
      <Sheet />
    </LayerHost>,
  );
  await press("Send");
  expect(screen.queryByRole("button", { name: "Send" })).toBeNull();
  await press("Next");
  expect(shownDialogs()).toEqual(["Sure?"]);
  await userEvent.keyboard("{Escape}");
  expect(shownDialogs()).toEqual(["Amount"]);
  expect(document.activeElement?.textContent).toBe("Next");
  await userEvent.click(screen.getByRole("textbox", { name: "Coins" }));
  await userEvent.keyboard("{Escape}");
  expect(shownDialogs()).toEqual([]);
  expect(document.activeElement?.textContent).toBe("Send");
});

test("a cover blocks the dialogs below it, and they keep what was typed", async () => {
  const app = (isLocked: boolean) => (
    <LayerHost cover={isLocked ? <Button>Unlock</Button> : undefined}>
      <Sheet />
    </LayerHost>
  );
  const { rerender } = render(app(false));
  await press("Send");
  await userEvent.type(screen.getByRole("textbox", { name: "Coins" }), "12.5");

  rerender(app(true));
  expect(screen.getAllByRole("button").map((button) => button.textContent)).toEqual(["Unlock"]);
  expect(screen.getByLabelText("Amount").hasAttribute("inert")).toBe(true);
  await userEvent.keyboard("{Escape}");

  rerender(app(false));
  expect(screen.getByRole<HTMLInputElement>("textbox", { name: "Coins" }).value).toBe("12.5");
});

test("unlocking returns the focus to a text field, but not to a button that the next Enter would press", async () => {
  const pay = jest.fn();
  const app = (isLocked: boolean) => (
    <LayerHost cover={isLocked ? <TextInput aria-label="Passcode" /> : undefined}>
      <View role="main">
        <Text role="heading">Send</Text>
        <TextInput aria-label="Coins" onSubmitEditing={pay} />
        <Button onPress={pay}>Pay</Button>
      </View>
    </LayerHost>
  );
  const { rerender } = render(app(false));
  const lockAndUnlock = (element: HTMLElement) => {
    act(() => element.focus());
    rerender(app(true));
    act(() => screen.getByLabelText("Passcode").focus());
    rerender(app(false));
  };
  lockAndUnlock(screen.getByRole("button", { name: "Pay" }));
  expect(document.activeElement).toBe(screen.getByRole("heading"));

  const field = screen.getByRole("textbox", { name: "Coins" });
  lockAndUnlock(field);
  expect(document.activeElement).toBe(field);
  await userEvent.keyboard("{Enter}{Enter}");
  expect(pay).not.toHaveBeenCalled();
  await userEvent.keyboard("5{Enter}");
  expect(pay).toHaveBeenCalledTimes(1);
});

test("a dialog keeps the route of the screen that opened it", () => {
  const route = { key: "send-1", name: "send", params: undefined };
  const RouteName = () => <Text>{useRoute().name}</Text>;
  render(
    <LayerHost>
      <NavigationRouteContext value={route}>
        <Dialog visible label="Where" onBack={() => undefined}>
          <RouteName />
        </Dialog>
      </NavigationRouteContext>
    </LayerHost>,
  );
  expect(screen.getByRole("dialog").textContent).toBe("send");
});
