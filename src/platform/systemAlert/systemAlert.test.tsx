import { screen } from "@testing-library/dom";
import userEvent from "@testing-library/user-event";
import { systemAlert } from "./";

test("alerts wait for one another, and each closes by its button", async () => {
  systemAlert.show({ title: "First", message: "One <b>bold</b> word" });
  systemAlert.show({ message: "Second" });
  expect(screen.getByRole("alertdialog", { name: "First" }).textContent).toContain("<b>bold</b>");
  expect(screen.queryByText("Second")).toBeNull();

  await userEvent.click(screen.getByRole("button", { name: "OK" }));
  expect(screen.getByRole("alertdialog", { name: "Second" })).toBeTruthy();
  await userEvent.click(screen.getByRole("button", { name: "OK" }));
  expect(screen.queryByRole("alertdialog")).toBeNull();
});
