import { fireEvent, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState } from "react";
import { BalanceEyeToggle } from "../preferences/BalanceEyeToggle";
import { useUIPreferencesStore } from "../preferences/useUIPreferencesStore";
import { Switch } from "./Switch";

const isOn = (name: string) =>
  screen.getByRole("switch", { name }).getAttribute("aria-checked") === "true";

test("a switch responds once to a click, Space, or Enter, and shows the state its parent sets", async () => {
  function Owner() {
    const [toggle, setToggle] = useState(false);
    return (
      <>
        <Switch accessibilityLabel="Free" toggle={toggle} setToggle={setToggle} />
        <Switch accessibilityLabel="Held" toggle setToggle={() => undefined} />
        <Switch accessibilityLabel="Off" toggle={toggle} disabled setToggle={setToggle} />
      </>
    );
  }
  render(<Owner />);
  const free = screen.getByRole("switch", { name: "Free" });
  await userEvent.click(free);
  expect(isOn("Free")).toBe(true);
  free.focus();
  await userEvent.keyboard(" ");
  expect(isOn("Free")).toBe(false);
  await userEvent.keyboard("{Enter}");
  expect(isOn("Free")).toBe(true);
  await userEvent.click(screen.getByRole("switch", { name: "Held" }));
  expect(isOn("Held")).toBe(true);
  fireEvent.click(screen.getByRole("switch", { name: "Off" }));
  expect(isOn("Free")).toBe(true);
});

test("the eye hides the balances, and shows them again", async () => {
  render(<BalanceEyeToggle />);
  await userEvent.click(screen.getByRole("switch", { name: "Hide balance" }));
  expect(useUIPreferencesStore.getState().hideBalances).toBe(true);
  await userEvent.click(screen.getByRole("switch", { name: "Hide balance" }));
  expect(useUIPreferencesStore.getState().hideBalances).toBe(false);
});
