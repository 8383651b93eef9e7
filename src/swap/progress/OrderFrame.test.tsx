/*
 * Checks that the button follows the user's own retry. The query reports `isFetching` throughout,
 * so only the click and the end of its refetch can change the button's state.
 */
import { act, screen } from "@testing-library/react";
import { openScreens } from "../../../tools/test/openScreens";
import { OrderFrame } from "./OrderFrame";

test('"Retry" is disabled during a retry by the user, but not during automatic ones', async () => {
  let end = () => undefined as void;
  const query = {
    isError: false,
    errorUpdateCount: 1,
    isFetching: true,
    fetchStatus: "fetching",
    // Hands the promise's resolver to `end`, so the test decides when the retry finishes.
    refetch: () => new Promise<void>((resolve) => (end = resolve)),
  };
  const Order = () => (
    <OrderFrame query={query} closing={false}>
      {null}
    </OrderFrame>
  );
  openScreens({ order: Order });
  const retry = screen.getByRole("button", { name: "Retry" });
  const isDisabled = () => retry.getAttribute("aria-disabled") === "true";
  expect(isDisabled()).toBe(false);
  act(() => retry.click());
  expect(isDisabled()).toBe(true);
  await act(async () => end());
  expect(isDisabled()).toBe(false);
});
