// Keeps notifying merchants of payments while the app is online and in the foreground.
import { serviceClockOffset } from "@/base/http/serviceClock";
import { appState } from "@/platform/appState";
import { reachability } from "@/platform/reachability";
import { usePcQrPaymentStore } from "./journal";
import { hasPendingNotice, notifyPcQrSubmission } from "./notification";
import type { PcQrPaymentRecord } from "./record";
import { tracePcQrPayment } from "./trace";

/**
 * Applies when the journal fails, not when the merchant does. Pauses after failed requests are
 * saved with the notice.
 */
const RETRY_DELAY_MS = 60_000;
/**
 * Timers hold the delay as a signed 32-bit number, and a longer one would fire at once. If a timer
 * fires early because of this limit, the run finds nothing due and schedules the rest.
 */
const MAX_TIMER_MS = 2 ** 31 - 1;

/** Payments that were interrupted when the app stopped may still have been sent, so their outcome is unknown. */
async function recordInterrupted(): Promise<void> {
  const journal = usePcQrPaymentStore;
  await journal.hydrate();
  const entries = Object.entries(journal.getState().records);
  tracePcQrPayment("journal_ready", { recordCount: entries.length });
  for (const [key, { stage, txid, notification }] of entries) {
    // A payment that this run of the app has begun is left out, as its own steps will still record
    // the outcome.
    if (stage === "sending" && txid && !notification && !journal.hasBegun(txid)) {
      await journal.recordOutcome(key, txid, "unknown");
    }
  }
}

/** Returns a function that stops the queue. */
export function startPcQrNotificationQueue(): () => void {
  const journal = usePcQrPaymentStore;
  let isMounted = true;
  let isActive = appState.current() === "active";
  let isOnline = false;
  let isRunning = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** When to retry notices whose attempt couldn't be saved in the journal. */
  const failedUntil = new Map<string, number>();

  const canWork = () => isMounted && isActive && isOnline;
  // Replaces the previous timer, so at most one is waiting. While the queue can't work, none is
  // set: coming back online or to the foreground starts a run instead.
  const schedule = (delay: number) => {
    clearTimeout(timer);
    if (!canWork()) return;
    timer = setTimeout(() => void run(), Math.min(Math.max(delay, 0), MAX_TIMER_MS));
  };

  const dueAt = (key: string, { notification, snapshot, session }: PcQrPaymentRecord): number => {
    const { retryAt = 0, nextAttemptAt = 0 } = notification ?? {};
    // Notices end by the merchant's clock. If this were earlier, they'd be sent without a pause until then.
    const end =
      Date.parse(snapshot.notificationExpiresAt) - serviceClockOffset(session.merchantOrigin);
    // A pause never goes beyond the end of the notice. If the merchant asks for 10 minutes but
    // only 4 are left, it's due in 4, when the delivery records it as expired. A failed save
    // delays it regardless of the end.
    return Math.max(failedUntil.get(key) ?? 0, Math.min(end, Math.max(retryAt, nextAttemptAt)));
  };

  const initialize = () => {
    const ready = recordInterrupted();
    // Clearing the promise lets the next run initialize again. The caller still gets the rejected
    // promise, so that run counts as failed.
    ready.catch(() => {
      started = undefined;
      schedule(RETRY_DELAY_MS);
    });
    return ready;
  };
  let started: Promise<void> | undefined = initialize();

  const deliverDue = async () => {
    await (started ??= initialize());
    await journal.hydrate();
    for (const key of Object.keys(journal.getState().records)) {
      if (!canWork()) return;
      // Read again for each payment, because the records may have changed during the deliveries
      // before it.
      const payment = journal.getState().records[key];
      if (!hasPendingNotice(payment) || dueAt(key, payment) > Date.now()) continue;
      // A failure holds back only this payment, and the loop goes on with the others.
      await notifyPcQrSubmission(key).then(
        () => failedUntil.delete(key),
        () => failedUntil.set(key, Date.now() + RETRY_DELAY_MS),
      );
    }
  };

  async function run() {
    if (!canWork() || isRunning) return;
    clearTimeout(timer);
    isRunning = true;
    const hasWorked = await deliverDue().then(
      () => true,
      () => false,
    );
    isRunning = false;
    if (!hasWorked) return schedule(RETRY_DELAY_MS);
    const due = Object.entries(journal.getState().records)
      .filter(([, payment]) => hasPendingNotice(payment))
      .map(([key, payment]) => dueAt(key, payment));
    // Journal changes don't schedule anything during a run, so the next time is taken from the
    // records as they are now.
    if (due.length > 0) schedule(Math.min(...due) - Date.now());
  }

  const handleConnectionChange = (connected: boolean | undefined) => {
    isOnline = connected !== false;
    if (isOnline) void run();
    else clearTimeout(timer);
  };
  const unsubscribers = [
    journal.subscribe(() => {
      // Deliveries write to the journal themselves, and would otherwise set off further runs.
      if (!isRunning) schedule(0);
    }),
    appState.onChange((state) => {
      isActive = state === "active";
      if (isActive) void run();
      else clearTimeout(timer);
    }),
    reachability.onChange(handleConnectionChange),
  ];
  // Starts the first run, unless the device is known to be offline. An undefined state counts as
  // online.
  handleConnectionChange(reachability.isConnected());

  return () => {
    isMounted = false;
    clearTimeout(timer);
    for (const unsubscribe of unsubscribers) unsubscribe();
  };
}
