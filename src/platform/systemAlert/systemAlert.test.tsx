import { screen } from "@testing-library/dom";
import userEvent from "@testing-library/user-event";
import { systemBack } from "../systemBack";
import { systemAlert } from "./";

test("alerts are shown one after another, and the OK button closes each", async () => {
  systemAlert.show({ title: "First", message: "One <b>bold</b> word" });
  systemAlert.show({ message: "Second" });
  expect(screen.getByRole("alertdialog", { name: "First" }).textContent).toContain("<b>bold</b>");
  expect(screen.queryByText("Second")).toBeNull();

  await userEvent.click(screen.getByRole("button", { name: "OK" }));
  expect(screen.getByRole("alertdialog", { name: "Second" })).toBeTruthy();
  // Screen readers say the message with the button.
  await userEvent.click(screen.getByRole("button", { name: "OK", description: "Second" }));
  expect(screen.queryByRole("alertdialog")).toBeNull();
});

test("Escape closes the alert but not the screen behind it", async () => {
  const leaveScreen = jest.fn(() => true);
  const stop = systemBack.onBack(leaveScreen);
  systemAlert.show({ message: "Stay" });
  await userEvent.keyboard("{Escape}");
  expect(screen.queryByRole("alertdialog")).toBeNull();
  expect(leaveScreen).not.toHaveBeenCalled();
  await userEvent.keyboard("{Escape}");
  expect(leaveScreen).toHaveBeenCalledTimes(1);
  stop();
});
