/*
 * Renders a row once, then moves Jest's fake clock, which also drives Date.now, five minutes on,
 * leaving the row's props unchanged.
 */
import { act, render, screen } from "@testing-library/react";
import { ContributionRow } from "./HistoryRows";

test("the age of a contribution keeps counting without new data from the pool", () => {
  jest.useFakeTimers();
  render(<ContributionRow updatedAt={Date.now() / 1000} />);
  expect(screen.queryByText("Updated less than a minute")).toBeTruthy();
  act(() => jest.advanceTimersByTime(5 * 60_000));
  expect(screen.queryByText("Updated 5 minutes")).toBeTruthy();
});
