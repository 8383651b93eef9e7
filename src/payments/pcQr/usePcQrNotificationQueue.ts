import { useEffect } from "react";
import { create } from "zustand";
import { storage } from "@/base/storage/storage";

/** The same as `PC_QR_JOURNAL_KEY`. Importing that would load the journal's code at every startup. */
const JOURNAL_KEY = "pc-qr-payment-journal-v1";

const FETCH_RETRY_DELAY_MS = 30_000;

const useQueueNeedStore = create<{ isNeeded: boolean }>()(() => ({ isNeeded: false }));

/** Call this when there is an order whose merchant may have to be notified. */
export const requestPcQrNotificationQueue = (): void =>
  useQueueNeedStore.setState({ isNeeded: true });

/** Loads and starts the queue if there is a journal, or once the user opens a QR order. */
export function usePcQrNotificationQueue(): void {
  const isNeeded = useQueueNeedStore((state) => state.isNeeded);
  useEffect(() => {
    storage.getItem(JOURNAL_KEY).then(
      (text) => text !== null && requestPcQrNotificationQueue(),
      // If storage can't be read, there may be a journal. The queue keeps trying to read it.
      requestPcQrNotificationQueue,
    );
  }, []);
  useEffect(() => {
    if (!isNeeded) return undefined;
    let isMounted = true;
    let stop = () => {};
    const start = () => {
      import("./notificationQueue").then(
        ({ startPcQrNotificationQueue }) => {
          if (isMounted) stop = startPcQrNotificationQueue();
        },
        (error: unknown) => {
          console.warn("Merchants can't be notified of payments yet:", error);
          const timer = setTimeout(start, FETCH_RETRY_DELAY_MS);
          stop = () => clearTimeout(timer);
        },
      );
    };
    start();
    return () => {
      isMounted = false;
      stop();
    };
  }, [isNeeded]);
}
