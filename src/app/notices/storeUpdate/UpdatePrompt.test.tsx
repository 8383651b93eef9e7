/*
 * Tests the update prompt's hook and modal together, against a simulated relay and on fake timers.
 * `pass` moves the clock and lets pending promises settle, so each step is an action, a `pass` and
 * a look at the dialog. The app starts out locked, and nothing is requested until
 * `setLocked(false)`. The user, lock and modal stores outlast a test, so tests that change the
 * network or the forced flag put them back at the end.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { appInfo } from "@/platform/appInfo";
import { useAppLockStore } from "@/security/lock/useAppLockStore";
import { LayerHost } from "@/ui/layer/LayerHost";
import { useModalStore } from "@/ui/modals/useModalStore";
import { useUserStore } from "@/user/accounts/useUserStore";
import { UpdatePromptModal } from "./UpdatePromptModal";
import { FORCED_RECHECK_MS, useUpdatePrompt } from "./useUpdatePrompt";

const HOUR = 3_600_000;
const OFFERED = { latest_version: "1.3.0", remind_after_hours: 2 };
/**
 * The installed version is set to 1.2.0 below. Version 1.3.0 is newer, so it's offered; the
 * minimum of 1.2.5 is also above 1.2.0, which makes the update mandatory.
 */
const FORCED = { ...OFFERED, min_version: "1.2.5", download_url: "https://get.test/app.apk" };

let relay: jest.SpyInstance;
const answer = (body: object) => relay.mockImplementation(async () => Response.json(body));
const setLocked = (isLocked: boolean) => act(() => useAppLockStore.setState({ isLocked }));
/**
 * The async variant lets promises settle between timers; the synchronous one would leave the
 * responses unprocessed.
 */
const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));
const buttons = () => screen.queryAllByRole("button").map((button) => button.textContent);
/**
 * user-event waits between its actions, so it has to advance the fake clock itself or it would
 * hang.
 */
const user = () => userEvent.setup({ advanceTimers: jest.advanceTimersByTime });

function Tab() {
  // The hook and the modal use different names for visibility and for the later button, so these
  // two are passed by hand.
  const { showModal, handleRemindLater, ...rest } = useUpdatePrompt();
  return <UpdatePromptModal {...rest} visible={showModal} onRemindLater={handleRemindLater} />;
}

const open = () =>
  render(
    <QueryClientProvider client={new QueryClient({ defaultOptions: { queries: { retry: 0 } } })}>
      <LayerHost>
        <Tab />
      </LayerHost>
    </QueryClientProvider>,
  );

beforeEach(() => {
  jest.useFakeTimers();
  jest.spyOn(appInfo, "version").mockReturnValue("1.2.0");
  relay = jest.spyOn(globalThis, "fetch");
  useAppLockStore.setState({ isLocked: true });
  useServerConfigStore
    .getState()
    .setServerConfig({ otherAssets: { swapMainnetRelayUrl: "https://relay.test" } });
});
afterEach(() => {
  jest.restoreAllMocks();
  jest.useRealTimers();
});

test("a forced update can't be dismissed until the relay withdraws it", async () => {
  answer(FORCED);
  const { unmount } = open();
  await pass(HOUR);
  expect(relay).not.toHaveBeenCalled();

  setLocked(false);
  await pass(300);
  // A forced update has no "Remind Later" button, and neither Escape nor the backdrop closes it.
  expect(buttons()).toEqual(["Upgrade Now"]);
  await user().keyboard("{Escape}");
  await user().click(screen.getByTestId("dialog-backdrop"));
  expect(buttons()).toEqual(["Upgrade Now"]);
  expect(useModalStore.getState().updatePrompt).toEqual({ visible: true, force: true });

  // If the relay can't be reached, the update is still required.
  jest.spyOn(console, "warn").mockImplementation(() => undefined);
  relay.mockRejectedValue(new TypeError("offline"));
  await pass(FORCED_RECHECK_MS);
  expect(relay).toHaveBeenCalledTimes(2);
  expect(buttons()).toEqual(["Upgrade Now"]);
  // This response arrives with a success status but isn't JSON. It must count as a failed check,
  // not as a withdrawal of the update.
  relay.mockImplementation(async () => new Response("<html>Sign in to the Wi-Fi</html>"));
  await pass(FORCED_RECHECK_MS);
  expect(relay).toHaveBeenCalledTimes(3);
  expect(buttons()).toEqual(["Upgrade Now"]);

  // The relay can withdraw the update even if the device's clock was set back in the meantime.
  jest.setSystemTime(Date.now() - 1000 * HOUR);
  // The latest version now equals the installed one and there's no minimum, so nothing is left to
  // offer.
  answer({ latest_version: "1.2.0" });
  await pass(FORCED_RECHECK_MS + 300);
  expect(screen.queryByRole("dialog")).toBeNull();

  // Opens the dialog on request, although the relay's last answer offers no update.
  act(() => useModalStore.getState().requestForceUpdatePrompt());
  expect(screen.getByRole("dialog")).toBeTruthy();
  // Unmounting has to clear the shared prompt state, since announcements wait for as long as it
  // says that a prompt is visible.
  unmount();
  expect(useModalStore.getState().updatePrompt).toEqual({ visible: false, force: false });
  useModalStore.setState({ forceUpdatePrompt: false });
});

test("a response counts even if the network was switched before it arrived", async () => {
  // Holds the response back until `reply` is called, so that the network can change while the
  // request is under way.
  let reply = () => {};
  relay.mockReturnValue(new Promise((resolve) => (reply = () => resolve(Response.json(OFFERED)))));
  open();
  setLocked(false);
  await pass(300);
  act(() => useUserStore.setState({ currentAccountNetworkMode: "TEST_NET_2" }));
  reply();
  await pass(300);
  expect(screen.getByRole("dialog", { name: "Update Available" })).toBeTruthy();
  act(() => useUserStore.setState({ currentAccountNetworkMode: "MAIN_NET" }));
});

test("Remind Later hides the update for as long as the relay says", async () => {
  answer(OFFERED);
  open();
  setLocked(false);
  await pass(300);
  await user().click(screen.getByRole("button", { name: "Remind Later" }));
  expect(screen.queryByRole("dialog")).toBeNull();

  // Locks, waits and unlocks again, since a new check follows an unlock.
  const unlockAfter = async (ms: number) => {
    setLocked(true);
    await pass(ms);
    setLocked(false);
    await pass(300);
  };
  // One of the two hours has passed: the relay is asked again, but the prompt stays hidden.
  await unlockAfter(HOUR);
  expect(relay).toHaveBeenCalledTimes(2);
  expect(screen.queryByRole("dialog")).toBeNull();
  // Together with the short waits after each unlock, this takes the total just past two hours, so
  // the reminder is due.
  await unlockAfter(HOUR);
  expect(screen.getByRole("dialog", { name: "Update Available" })).toBeTruthy();
});
