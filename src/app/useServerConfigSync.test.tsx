/*
 * Mounts the hook once against a replaced configuration client and checks after each event which
 * requests went out. Startup, setting changes, returns from the background, failures and
 * unmounting follow one another, and each step starts from the state that the previous one left.
 * The later steps use fake timers to measure the retries.
 */
import { act, renderHook } from "@testing-library/react";
import * as client from "@/base/config/serverConfigClient";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useUserStore } from "@/user/accounts/useUserStore";
import { useServerConfigSync } from "./useServerConfigSync";

const getConfiguration = jest.spyOn(client, "getConfiguration").mockResolvedValue({});

/**
 * Taking the calls out of the mock means each check sees only the requests since the previous one.
 */
const loads = () =>
  getConfiguration.mock.calls
    .splice(0)
    .map(([{ networkMode, usePreviewData }]) => networkMode + (usePreviewData ? " preview" : ""));

/**
 * `visibilityState` has no setter, so its getter is replaced and the event is sent by hand.
 */
const show = (visibilityState: "hidden" | "visible") => {
  jest.spyOn(document, "visibilityState", "get").mockReturnValue(visibilityState);
  document.dispatchEvent(new Event("visibilitychange"));
};

test("the configuration loads at startup, when the network or the preview setting changes, when the user returns, and after a failure, but not otherwise", async () => {
  await Promise.all([useUserStore.persist.whenLoaded(), useAppSettingsStore.persist.whenLoaded()]);
  const { unmount } = renderHook(() => useServerConfigSync());
  expect(loads()).toEqual(["MAIN_NET"]);

  // None of these matters: neither setter touches the network mode or the preview setting, and
  // "visible" without an earlier "hidden" isn't a return.
  useUserStore.getState().savePasscode("x");
  useAppSettingsStore.getState().setIsBiometricSupport(false);
  show("visible");
  expect(loads()).toEqual([]);

  useUserStore.getState().changeCurrentAccountNetworkMode("TEST_NET_2");
  useAppSettingsStore.getState().setUsePreviewData(true);
  expect(loads()).toEqual(["TEST_NET_2", "TEST_NET_2 preview"]);

  show("hidden");
  expect(loads()).toEqual([]);
  show("visible");
  expect(loads()).toEqual(["TEST_NET_2 preview"]);

  await act(() => Promise.resolve());
  expect(useServerConfigStore.getState().status).toBe("ready");

  const reconnect = () => window.dispatchEvent(new Event("online"));
  reconnect();
  expect(loads()).toEqual([]);
  // The return makes the first request, which fails. Reconnecting makes the second, without
  // waiting for the retry timer.
  getConfiguration.mockRejectedValueOnce(new Error("offline"));
  show("hidden");
  show("visible");
  await act(() => Promise.resolve());
  reconnect();
  expect(loads()).toEqual(["TEST_NET_2 preview", "TEST_NET_2 preview"]);
  await act(() => Promise.resolve());

  jest.useFakeTimers();
  // The retry after 5000 ms succeeds, so the next ten minutes add nothing to the two requests.
  getConfiguration.mockRejectedValueOnce(new Error("busy"));
  show("hidden");
  show("visible");
  await act(() => jest.advanceTimersByTimeAsync(5000));
  await act(() => jest.advanceTimersByTimeAsync(600_000));
  expect(loads()).toEqual(["TEST_NET_2 preview", "TEST_NET_2 preview"]);

  // However long the service was down, the configuration loads within ten seconds after it's back.
  getConfiguration.mockRejectedValue(new Error("busy"));
  show("hidden");
  show("visible");
  await act(() => jest.advanceTimersByTimeAsync(600_000));
  // Discards the retries so far, so that the next ten seconds are counted alone.
  loads();
  await act(() => jest.advanceTimersByTimeAsync(10_000));
  expect(loads()).toHaveLength(1);
  // A retry that comes due in the background is skipped and sets no new timer, so only the return
  // loads again.
  show("hidden");
  await act(() => jest.advanceTimersByTimeAsync(60_000));
  expect(loads()).toEqual([]);
  getConfiguration.mockResolvedValue({});
  show("visible");
  expect(loads()).toHaveLength(1);
  await act(() => jest.advanceTimersByTimeAsync(600_000));
  expect(loads()).toEqual([]);
  jest.useRealTimers();

  unmount();
  useUserStore.getState().changeCurrentAccountNetworkMode("MAIN_NET");
  show("hidden");
  show("visible");
  expect(loads()).toEqual([]);
  expect(useServerConfigStore.getState().status).toBe("idle");
});
