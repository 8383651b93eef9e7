/*
 * Follows the visibility of the remittance section through failing requests, a success, and a
 * sign-in after which requests fail again. It records the value at each render, so that even a
 * brief flicker is caught.
 */
import { act } from "@testing-library/react";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { openScreens } from "../../../../tools/test/openScreens";
import { useBrelCardStore } from "../../client/useBrelCardStore";
import { remitQueries } from "./remitQueries";
import { useBrelRemitSettings } from "./useBrelRemitSettings";

test("remittance appears once the service responds, and doesn't flicker while requests fail", async () => {
  jest.useFakeTimers();
  const baseUrl = "https://card.example";
  useServerConfigStore.setState({ serverConfig: { creditCardMainnetUrl: baseUrl } });
  const read = jest.spyOn(remitQueries.settings, "read").mockRejectedValue(new Error("Busy"));
  const shown: boolean[] = [];
  const Card = () => {
    shown.push(useBrelRemitSettings().visible);
    return null;
  };
  /** Waits for half a minute and returns every value that `visible` had during that time. */
  const watch = async () => {
    // Keeps the latest value, since it still applies if nothing renders during the wait.
    shown.splice(0, shown.length - 1);
    for (let at = 0; at < 30; at += 1) await act(() => jest.advanceTimersByTimeAsync(1000));
    return new Set(shown);
  };
  openScreens({ Card });
  expect(await watch()).toEqual(new Set([false]));
  read.mockResolvedValue({ enabled: true });
  expect(await watch()).toContain(true);
  expect(read).toHaveBeenCalledTimes(7);

  read.mockRejectedValue(new Error("Busy"));
  const session = { email: "ada@example.org", baseUrl, accessToken: "a", refreshToken: "b" };
  // Signing in changes the query's key, so a new request starts. The previous response stays
  // visible until that request has failed.
  act(() => useBrelCardStore.setState({ session }));
  expect(shown.at(-1)).toBe(true);
  // Leaves time for the first failure. The second watch then checks that retries don't bring the
  // section back.
  await watch();
  expect(await watch()).toEqual(new Set([false]));
  jest.useRealTimers();
});
