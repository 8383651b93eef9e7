import { act, render, screen } from "@testing-library/react";
import { Text } from "react-native";
import { LazyBackgroundJobs } from "./LazyBackgroundJobs";

const mockJob = jest.fn();
jest.mock("./BackgroundJobs", () => ({ BackgroundJobs: () => mockJob() as unknown }));

afterEach(() => jest.useRealTimers());

test("a job that throws doesn't affect the screens, and all jobs restart", async () => {
  jest.useFakeTimers();
  const log = jest.spyOn(console, "error").mockImplementation(() => undefined);
  mockJob.mockImplementation(() => {
    throw new Error("no balance");
  });
  render(
    <>
      <LazyBackgroundJobs mayStart />
      <Text>My wallet</Text>
    </>,
  );
  await act(() => jest.advanceTimersByTimeAsync(100));
  expect(log).toHaveBeenCalledWith("A background job failed:", new Error("no balance"));
  expect(document.body.textContent).toBe("My wallet");

  mockJob.mockImplementation(() => <Text role="heading">Merging</Text>);
  await act(() => jest.advanceTimersByTimeAsync(5000));
  screen.getByRole("heading", { hidden: true });
  expect(screen.queryByRole("heading")).toBeNull();
});
