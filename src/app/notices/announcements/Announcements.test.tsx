/*
 * Runs the popup hook, the client, the store and the modal together, with `fetch` and a few
 * platform calls replaced. Each test prepares the relay's answer, renders the screens while the
 * app is locked and then unlocks, which is what starts a request. The stores are module-level and
 * outlast a test, so `beforeEach` puts the lock and the dismissals back to a known state.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { openBrowserGated } from "@/base/browser/openBrowserGated";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { inAppBrowser } from "@/platform/inAppBrowser";
import { externalLinks } from "@/platform/externalLinks";
import { useAppLockStore } from "@/security/lock/useAppLockStore";
import { LayerHost } from "@/ui/layer/LayerHost";
import { useModalStore } from "@/ui/modals/useModalStore";
import { AnnouncementModal } from "./AnnouncementModal";
import { useAnnouncementPopup } from "./useAnnouncementPopup";
import { useAnnouncementStore } from "./useAnnouncementStore";

const ONCE = { id: 1, title: "New fees", message: "From May on", display_frequency: "once" };
const EVERY = { id: 2, title: "Beware", message: "No one asks", display_frequency: "every_open" };

let relay: jest.SpyInstance;
/**
 * Builds a new `Response` for each call, since a response body can be read only once.
 */
const answer = (...announcements: unknown[]) =>
  relay.mockImplementation(async () => Response.json({ announcements }));

function Screens() {
  const { announcement, visible, close } = useAnnouncementPopup();
  return <AnnouncementModal visible={visible} announcement={announcement} onClose={close} />;
}

const open = () =>
  render(
    <QueryClientProvider client={new QueryClient()}>
      <LayerHost>
        <Screens />
      </LayerHost>
    </QueryClientProvider>,
  );
/**
 * Locks first, so that each call produces a change from locked to unlocked, even if the app is
 * already unlocked. The two `act` calls must stay separate: in one batch, the hook would never
 * render the locked state and would miss the unlock.
 */
const unlock = () => {
  act(() => useAppLockStore.setState({ isLocked: true }));
  act(() => useAppLockStore.setState({ isLocked: false }));
};
const shown = (name: string) => screen.findByRole("dialog", { name });
const press = (name: string) => userEvent.click(screen.getByRole("button", { name }));
/** Waits until the relay has received this many requests and the last response has been processed. */
const fetched = async (calls: number) => {
  await waitFor(() => expect(relay).toHaveBeenCalledTimes(calls));
  // Leaves time for the response to pass through the query cache into the hook's state. Without
  // it, a check that no dialog is open could pass simply because it ran too early.
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
};

beforeEach(async () => {
  relay = jest.spyOn(globalThis, "fetch");
  // Saved data loads asynchronously, so the reset waits for it; a late load could otherwise
  // replace the empty state.
  await useAnnouncementStore.persist.whenLoaded();
  useAnnouncementStore.setState({ dismissed: {} });
  useAppLockStore.setState({ isLocked: true });
  useServerConfigStore
    .getState()
    .setServerConfig({ otherAssets: { swapMainnetRelayUrl: "https://relay.test" } });
});
afterEach(() => jest.restoreAllMocks());

test("each unlock shows the remaining announcements, one at a time, until they're dismissed for good", async () => {
  // The null entry has no ID, so the client drops it and "New fees" comes first.
  answer(null, ONCE, EVERY);
  open();
  expect(relay).not.toHaveBeenCalled();
  unlock();
  await shown("New fees");
  expect(screen.queryByRole("checkbox")).toBeNull();
  await press("Close");
  await shown("Beware");
  // Escape closes without a tick, so "Beware" is put away for this unlock only and returns after
  // the next one.
  await userEvent.keyboard("{Escape}");
  expect(screen.queryByRole("dialog")).toBeNull();

  unlock();
  await shown("Beware");
  await userEvent.click(screen.getByRole("checkbox", { name: "Don't show this again" }));
  await press("Close");
  // "New fees" got its entry just by being closed, "Beware" through the tick. The entries are in
  // order of dismissal.
  expect(useAnnouncementStore.getState().dismissed).toEqual({
    MAIN_NET: [
      { id: 1, frequency: "once" },
      { id: 2, frequency: "every_open" },
    ],
  });

  unlock();
  // The third unlock still sends a request. The relay's answer is unchanged, but both
  // announcements now match a dismissal.
  await fetched(3);
  expect(screen.queryByRole("dialog")).toBeNull();
});

test("every announcement can be closed, even if several have the same id", async () => {
  // A dismissal matches on ID and frequency, and the store keeps one entry per ID. Closing "New
  // fees" saves ID 1 as "once"; closing "New fees again" replaces that with an undefined
  // frequency, so the last `ONCE` counts as new and is shown once more.
  const unmarked = { ...ONCE, title: "New fees again", display_frequency: undefined };
  answer(ONCE, unmarked, ONCE);
  open();
  unlock();
  for (const name of ["New fees", "New fees again", "New fees"]) {
    await shown(name);
    await press("Close");
  }
  expect(screen.queryByRole("dialog")).toBeNull();
});

test("an announcement waits while an update is offered or a browser page covers the app", async () => {
  answer(ONCE);
  // A forced update holds back the request itself, not just the dialog.
  act(() => useModalStore.getState().setUpdatePrompt(true, true));
  open();
  unlock();
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  expect(relay).not.toHaveBeenCalled();
  // The prompt is still visible but no longer forced, so the postponed request goes out while the
  // dialog keeps waiting.
  act(() => useModalStore.getState().setUpdatePrompt(true, false));
  await fetched(1);
  expect(screen.queryByRole("dialog")).toBeNull();

  // On a phone, the in-app browser covers the app.
  jest.replaceProperty(inAppBrowser, "coversApp", true as never);
  let closePage = () => {};
  jest
    .spyOn(inAppBrowser, "open")
    .mockReturnValue(new Promise((resolve) => (closePage = () => resolve({ type: "dismiss" }))));
  // Opens the page before the prompt goes away, within one `act`, so that no render in between
  // finds the announcement unblocked.
  await act(async () => {
    void openBrowserGated("https://card.test");
    useModalStore.getState().setUpdatePrompt(false, false);
  });
  expect(screen.queryByRole("dialog")).toBeNull();
  closePage();
  await shown("New fees");
});

test("pressing an announcement's link closes the dialog and opens the link outside the app", async () => {
  // With an empty title, the dialog is found by its generic label.
  answer({ ...ONCE, title: "", link_url: "https://news.test", button_text: "Read" });
  // The rejection shows that a link that fails to open still closes the dialog and ends as a
  // logged warning.
  const opened = jest.spyOn(externalLinks, "open").mockRejectedValue(new Error("no browser"));
  const warning = jest.spyOn(console, "warn").mockImplementation(() => undefined);
  open();
  unlock();
  await shown("Announcement");
  await press("Read");
  expect(opened).toHaveBeenCalledWith("https://news.test");
  expect(screen.queryByRole("dialog")).toBeNull();
  expect(warning).toHaveBeenCalledWith(
    "[announcement] open link failed",
    "https://news.test",
    expect.any(Error),
  );
});
