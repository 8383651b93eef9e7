import { waitFor } from "@testing-library/react";
import { useEffect, useState } from "react";
import { AppRegistry, Text } from "react-native";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { Prerendered } from "./Prerendered";

const Amount = () => (
  <Text testID="amount">
    {useUIPreferencesStore((state) => state.hideBalances) ? "****" : "1000"}
  </Text>
);

/** Like most of a screen, this doesn't rerender with its parent. */
const SCREENS = <Amount />;

let show = () => {};
function Start() {
  const [isInView, setIsInView] = useState(false);
  useEffect(() => {
    show = () => setIsInView(true);
  }, []);
  return <Prerendered isInView={isInView}>{SCREENS}</Prerendered>;
}

test("an amount that the user hides after the screens were prerendered is never visible", async () => {
  // Under `act`, every update would finish before the test could look.
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: false });
  const page = document.body.appendChild(document.createElement("div"));
  AppRegistry.registerComponent("start", () => Start);
  AppRegistry.runApplication("start", { rootTag: page });
  await waitFor(() => expect(page.textContent).toBe("1000"));

  const pictures = new Set<string | null>();
  const look = () => {
    const amount = page.querySelector<HTMLElement>("[data-testid=amount]");
    if (amount?.style.display !== "none") pictures.add(page.textContent);
  };
  look();
  expect(pictures.size).toBe(0);
  new MutationObserver(look).observe(page, { attributes: true, childList: true, subtree: true });
  useUIPreferencesStore.getState().setHideBalances(true);
  show();
  await waitFor(() => expect([...pictures]).toEqual(["****"]));
});
