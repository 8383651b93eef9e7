// A silent push message can wake the app for one more run in the background. This is turned off: no devices are
// registered, so no messages are sent.
import { useCallback, useEffect } from "react";
import { record, flag, number } from "@/base/validation/schemas";
import { createSingleFlight } from "@/base/async/singleFlight";
import { withTimeout } from "@/base/async/withTimeout";
import { wait } from "@/base/async/wait";
import { getAppVersion } from "@/base/config/appVersion";
import { resolveCardBaseUrl } from "@/base/config/cardBaseUrl";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { messageOf } from "@/base/errors/messageOf";
import { dynamicHttpClient } from "@/base/http/httpClient";
import { HttpError } from "@/base/http/httpError";
import { useAppState } from "@/base/query/useAppState";
import { appState } from "@/platform/appState";
import { pushMessaging } from "@/platform/pushMessaging";
import type { PushMessaging } from "@/platform/pushMessaging/types";
import { startSecureVault } from "@/security/vault/useSecureVaultBootstrap";
import { isDAZAccount } from "@/user/accounts/account";
import { currentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { logConsolidationEvent, runBackgroundConsolidation } from "./backgroundMerge";
import { dismissBackgroundConsolidationNotice } from "./backgroundNotice";

const SILENT_WAKE_MESSAGE_TYPE = "tovi_wake";
const SILENT_WAKE_DEVICES_PATH = "/api/v1/silent-push/devices";
/**
 * The same device isn't sent again within this time after a success. After 59,999 ms a call
 * returns true without a request, and at 60,000 ms it sends one.
 */
const SILENT_WAKE_REGISTRATION_GAP_MS = 60_000;
const SILENT_WAKE_KEY_WAIT_MS = 5000;
const SILENT_WAKE_RETRY_DELAY_MS = 3000;

/** Whether devices are registered for wake-up messages. */
const silentWakeSupported = (): boolean => false;

const client = dynamicHttpClient(undefined, { "X-App-Source": "norvane" });
const registrationSchema = record(
  {},
  { enabled: flag, interval_minutes: number, validity_hours: number },
);

const registerOnce = createSingleFlight<boolean>();
/**
 * The last successful registration, kept in memory only. With -Infinity as the time, the elapsed
 * time is Infinity, so the first call never counts as recent.
 */
let registered = { device: "", at: -Infinity };

/** Registers this device with the card service, which sends the messages. Resolves to true if that worked. */
export const registerSilentWakeDevice = (
  baseURL: string,
  messaging: Pick<PushMessaging, "deviceToken"> | undefined = silentWakeSupported()
    ? pushMessaging
    : undefined,
): Promise<boolean> =>
  registerOnce(baseURL, async () => {
    // The hook passes an empty URL when there is nothing to merge, and that ends here too, before
    // a token is requested.
    if (!messaging || !baseURL) return false;
    try {
      const token = await messaging.deviceToken();
      if (!token) return false;
      // Holds both the URL and the token, so a change of either one registers again at once, even
      // within the minute.
      const device = `${baseURL}|${token}`;
      const isRecent = Date.now() - registered.at < SILENT_WAKE_REGISTRATION_GAP_MS;
      if (registered.device === device && isRecent) return true;
      const app = { app_source: "norvane", app_version: getAppVersion() };
      const body = { token, platform: "android", ...app };
      const { data } = await client.post(SILENT_WAKE_DEVICES_PATH, body, { baseURL });
      // Set only after the request succeeded. If it throws, the old value stays, and the next call
      // isn't held back by the failed attempt.
      registered = { device, at: Date.now() };
      // The answer is only used for the log. One that doesn't fit the schema leaves these values
      // undefined, and the registration still counts as done.
      const {
        enabled,
        interval_minutes: minutes,
        validity_hours: hours,
      } = registrationSchema(data) ?? {};
      logConsolidationEvent("wake registered", { enabled, minutes, hours });
      return true;
    } catch (error) {
      // Errors other than HTTP errors, such as a failure to get the token, are logged with an
      // undefined status.
      const status = error instanceof HttpError ? error.status : undefined;
      logConsolidationEvent("wake registration failed", { status });
      return false;
    }
  });

/** Registers the device each time the app comes to the foreground, if there are tokens to merge automatically. */
export function useSilentWakeRegistration(identifiers: readonly string[]): void {
  const networkMode = useCurrentAccountNetworkMode();
  const cardUrl = useServerConfigStore(({ serverConfig }) =>
    resolveCardBaseUrl(networkMode, serverConfig),
  );
  // The device path starts with a slash, so slashes at the end of the URL are removed:
  // "host/card//" becomes "host/card". Without identifiers the URL is empty, which turns
  // registration off.
  const baseURL = identifiers.length > 0 ? cardUrl.replace(/\/+$/, "") : "";
  // Changes only with the URL, so the effect below runs on mount and when the URL changes, not on
  // every render. The promise can be dropped because registration catches its own errors and
  // resolves to false.
  const register = useCallback(() => {
    if (appState.current() === "active") void registerSilentWakeDevice(baseURL);
  }, [baseURL]);
  useEffect(register, [register]);
  useAppState(register);
}

/**
 * Starts the vault and waits up to five seconds for it. Any rejection counts as no key. After
 * that, only a DAZ account without its seed gives false. With no account, or one of another kind,
 * the answer is true, and the run itself has to deal with that.
 */
async function areKeysAvailable(): Promise<boolean> {
  try {
    await withTimeout(SILENT_WAKE_KEY_WAIT_MS, startSecureVault(), "key unavailable");
  } catch {
    return false;
  }
  // Read after the wait, so that it is the account that is current once the vault has started.
  const account = currentAccount();
  return !account || !isDAZAccount(account) || !!account.spendKeyRootSeed;
}

/**
 * True from the moment a wake-up is accepted until its run ends, the pause before a second attempt
 * included.
 */
let isBusy = false;

/** Call this with every push message. Never rejects. */
export async function handleSilentWake(message: { data?: { type?: unknown } }): Promise<void> {
  if (message.data?.type !== SILENT_WAKE_MESSAGE_TYPE) return;
  logConsolidationEvent("wake received", { appState: appState.current() });
  // Nothing is awaited between this check and setting the flag, so two messages that arrive
  // together can't both get through. The later one is dropped, not queued.
  if (isBusy) return;
  isBusy = true;
  try {
    if (!(await areKeysAvailable())) {
      logConsolidationEvent("wake skipped", { reason: "key unavailable" });
      return;
    }
    let run = await runBackgroundConsolidation();
    // One more try, and only if outputs remain and nothing was sent. With 0 rounds it waits three
    // seconds and runs again. With 2 rounds and outputs remaining it doesn't, since that run made
    // progress.
    if (run.remaining && run.rounds === 0) {
      await wait(SILENT_WAKE_RETRY_DELAY_MS);
      run = await runBackgroundConsolidation();
    }
    logConsolidationEvent("wake finished", run);
    // The notice stays while there is still something to merge. A failure to remove it is
    // swallowed, so that a finished run isn't logged as failed as well.
    if (!run.remaining) await dismissBackgroundConsolidationNotice().catch(() => undefined);
  } catch (error) {
    logConsolidationEvent("wake failed", { message: messageOf(error) });
  } finally {
    // Also reached by the early return for a missing key. Otherwise, one such message would block
    // all later ones until the app restarts.
    isBusy = false;
  }
}
