/*
 * Checks that a reload after missing code happens only if the user has stayed on the screen since
 * pressing "Try again". The first load fails at once; the second load and the check for a new
 * build are settled by hand, so that each row can let the user leave at a chosen moment.
 */
import { act, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import type { Text } from "react-native";
import { updates } from "@/platform/updates";
import { lazyScreen } from "./lazyScreen";
import { ScreenInUse } from "./screenUse";

test.each([
  { user: "waits", starts: 1 },
  { user: "leaves while the code is loading", leaves: "early", starts: 0 },
  { user: "leaves while the wallet checks for a new build", leaves: "late", starts: 0 },
])('after "Try again", the app reloads $starts time(s) if the user $user', async (row) => {
  jest.spyOn(console, "error").mockReturnValue(undefined);
  const missing = Object.assign(new Error("404"), { name: "AsyncRequireError" });
  let failToCome = () => {};
  const secondTry = new Promise<never>((_, reject) => (failToCome = () => reject(missing)));
  const load = jest.fn<Promise<typeof Text>, []>().mockReturnValue(secondTry);
  // The first call rejects at once, and later calls get `secondTry`, which stays pending until
  // `failToCome`.
  const Part = lazyScreen(load.mockRejectedValueOnce(missing));
  let findNewBuild = () => {};
  const outdatedCheck = new Promise<boolean>((resolve) => (findNewBuild = () => resolve(true)));
  jest.spyOn(updates, "isOutdated").mockReturnValue(outdatedCheck);
  const reload = jest.spyOn(updates, "reload").mockClear().mockResolvedValue();

  const drawn = (isInUse: boolean) => (
    <ScreenInUse value={isInUse}>
      <Part />
    </ScreenInUse>
  );
  const { rerender } = render(drawn(true));
  // The user is back before the test goes on, so the short absence alone has to cancel the reload.
  const leaveAndComeBack = () => {
    rerender(drawn(false));
    rerender(drawn(true));
  };
  await userEvent.click(await screen.findByText("Try again"));
  if (row.leaves === "early") leaveAndComeBack();
  await act(async () => failToCome());
  await screen.findByText("Try again");
  if (row.leaves === "late") leaveAndComeBack();
  await act(async () => findNewBuild());
  expect(reload).toHaveBeenCalledTimes(row.starts);
});
