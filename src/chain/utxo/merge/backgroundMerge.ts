// Keeps merging while the app is in the background. The system wakes the task. After every run, the task decides how
// often to run from then on. Its schedule is saved in the options that it's registered with.
import { format } from "date-fns/format";
import { getDAZAccountPrivacyLevel, isDAZPseudonymCTAddress } from "@/base/addresses/addresses";
import { createSerialQueue } from "@/base/async/serialQueue";
import { PrivacyLevel } from "@/base/config/constants";
import { getConfiguration } from "@/base/config/serverConfigClient";
import { messageOf } from "@/base/errors/messageOf";
import { initAppSslPinning } from "@/base/http/keyPinning";
import { handleLog } from "@/base/log/handleLog";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { appState } from "@/platform/appState";
import { backgroundTasks } from "@/platform/backgroundTasks";
import type { BackgroundTaskOptions } from "@/platform/backgroundTasks/types";
import { accountNetworkMode, isDAZAccount, type DAZAccount } from "@/user/accounts/account";
import { currentAccount, useUserStore } from "@/user/accounts/useUserStore";
import { resolveAutoConsolidatedIdentifiers } from "../../payment/outputs/autoConsolidated";
import { useToviConsolidationActivityStore } from "../../payment/outputs/useToviConsolidationActivityStore";
import { isBeingSplit, useUtxoSplitJobStore } from "../../payment/outputs/useUtxoSplitJobStore";
import { getNVTView } from "../../tokens/tokenClient";
import { dismissBackgroundConsolidationNotice } from "./backgroundNotice";
import { BACKGROUND_CONSOLIDATION_TASK } from "./backgroundTaskName";
import { toviConsolidationHold, toviNeedsConsolidation } from "./mergeNeed";
import { mustWaitForUser } from "./mergeRunner";
import { consolidateToviCycle } from "./toviCycle";
import { isPersistentSnpError } from "./toviRound";

const STORE_HYDRATION_TIMEOUT_MS = 10_000;
const FAST_WINDOW_MS = 900_000;
const IDLE_WINDOW_MS = 86_400_000;

type Event =
  | `run ${"started" | "finished" | "failed"}`
  | "scheduled"
  | "unscheduled"
  | `wake ${"registered" | "registration failed" | "received" | "skipped" | "finished" | "failed"}`;

/** Writes to the log that users can send to support, since no one sees a background task at work. */
export function logConsolidationEvent(event: Event, details: object = {}): void {
  const level = event.endsWith("failed") ? "error" : "info";
  void handleLog[level](format(new Date(), "dd-MM-yyyy"), {
    url: "background-consolidation",
    networkMode: useUserStore.getState().currentAccountNetworkMode,
    payload: { event, ...details },
    status: "",
    error: "",
  });
}

type BackgroundRun = {
  /** Something still has to be merged or confirmed. */
  remaining: boolean;
  /** How many transactions were sent. */
  rounds: number;
  /** The node permanently refuses to merge a token. */
  blocked?: true;
};

const isActive = () => appState.current() === "active";

/** Runs one stage for each token that needs merging. In the foreground, `AutoConsolidationRunners` does this. */
export async function runBackgroundConsolidation(): Promise<BackgroundRun> {
  if (isActive()) return { remaining: true, rounds: 0 };
  const stores = [useUserStore, useAppSettingsStore, useUtxoSplitJobStore];
  const loaded = await Promise.all(
    stores.map(({ persist }) => persist.whenLoaded(STORE_HYDRATION_TIMEOUT_MS)),
  );
  if (loaded.includes(false)) throw new Error("stores did not hydrate");

  const account = currentAccount();
  const canMerge =
    account &&
    isDAZAccount(account) &&
    getDAZAccountPrivacyLevel(account) === PrivacyLevel.pseudonym &&
    isDAZPseudonymCTAddress(account.shortAddress ?? "");
  if (!canMerge) return { remaining: false, rounds: 0 };
  // If the system started the app only for this task, the keys haven't been loaded from the vault, and nothing can be
  // signed.
  if (!account.spendKeyRootSeed) return { remaining: true, rounds: 0 };
  return mergeAll(account);
}

async function mergeAll(account: DAZAccount): Promise<BackgroundRun> {
  const networkMode = accountNetworkMode(account);
  const settings = useAppSettingsStore.getState();
  await initAppSslPinning();
  const { usePreviewData } = settings;
  const config = await getConfiguration({ networkMode, usePreviewData });
  const run: BackgroundRun = { remaining: false, rounds: 0 };
  if (!config.isNVTEnabled) return run;

  const { detectorRootKey, shortAddress: accountAddress = "" } = account;
  for (const identifier of resolveAutoConsolidatedIdentifiers(settings, networkMode, config)) {
    const { job } = useUtxoSplitJobStore.getState();
    if (isBeingSplit(job, { networkMode, accountAddress, identifier })) continue;
    const privacyLevel = PrivacyLevel.pseudonym;
    const item = await getNVTView({ detectorRootKey, privacyLevel, identifier }, networkMode);
    if (!item) continue;
    if (toviConsolidationHold(item) !== "none") run.remaining = true;
    else if (toviNeedsConsolidation(item)) {
      const mustStop = () => isActive() || mustWaitForUser(account, identifier);
      const { txids, error } = await consolidateToviCycle(account, identifier, mustStop);
      run.rounds += txids.length;
      if (txids.length > 0) {
        const stage = { networkMode, accountAddress, identifier, sentAt: Date.now() };
        useToviConsolidationActivityStore.getState().recordStage(stage);
      }
      if (isPersistentSnpError(error)) run.blocked = true;
      else run.remaining = true;
    }
  }
  return run;
}

const inTurn = createSerialQueue();
const TASK_NAME = BACKGROUND_CONSOLIDATION_TASK;

async function unregister(reason?: string): Promise<void> {
  if (!(await backgroundTasks.isRegistered(TASK_NAME))) return;
  await backgroundTasks.unregister(TASK_NAME);
  if (reason) logConsolidationEvent("unscheduled", { reason });
}

async function register(options: BackgroundTaskOptions): Promise<void> {
  await unregister();
  await backgroundTasks.register(TASK_NAME, options);
  const details = {
    minutes: options.minimumInterval,
    ...("idleUntil" in options && { idle: true }),
  };
  console.log("[Background consolidation] scheduled", details);
  logConsolidationEvent("scheduled", details);
}

const fast = () => ({ minimumInterval: 1, fastUntil: String(Date.now() + FAST_WINDOW_MS) });
const slow = () => ({ minimumInterval: 15 });
const idle = () => ({ minimumInterval: 1, idleUntil: String(Date.now() + IDLE_WINDOW_MS) });

/** False if the system doesn't let apps work in the background. */
export const scheduleBackgroundConsolidation = (): Promise<boolean> =>
  inTurn(async () => {
    if (!(await backgroundTasks.isAvailable())) return false;
    await register(fast());
    return true;
  });

export const cancelBackgroundConsolidation = (): Promise<void> =>
  inTurn(() => unregister("app opened"));

/**
 * Schedules the next runs: often while merging makes progress, rarely while it doesn't. Once everything is merged, the
 * task checks for new outputs for another day.
 */
const scheduleAfter = ({ remaining, rounds, blocked }: BackgroundRun): Promise<void> =>
  inTurn(async () => {
    if (!remaining && blocked) return unregister("nothing left");
    const options = await backgroundTasks.options(TASK_NAME);
    if (isActive() || (!options && rounds === 0)) return undefined;
    const idleUntil = Number(options?.idleUntil);
    if (!remaining) {
      if (!Number.isFinite(idleUntil)) return register(idle());
      return Date.now() > idleUntil ? unregister("idle window over") : undefined;
    }
    if (rounds > 0 || Number.isFinite(idleUntil)) return register(fast());
    const isFastOver = options?.minimumInterval === 1 && !(Date.now() <= Number(options.fastUntil));
    return isFastOver ? register(slow()) : undefined;
  });

/** Called by the system. */
export async function backgroundConsolidationTask(): Promise<void> {
  try {
    logConsolidationEvent("run started", { appState: appState.current() });
    const run = await runBackgroundConsolidation();
    console.log("[Background consolidation] run finished", run);
    logConsolidationEvent("run finished", run);
    await scheduleAfter(run);
    if (!run.remaining) await dismissBackgroundConsolidationNotice().catch(() => undefined);
  } catch (error) {
    const message = messageOf(error);
    console.warn("[Background consolidation] run failed", { message });
    logConsolidationEvent("run failed", { message });
    throw error;
  }
}
