import { useEffect } from "react";
import { create } from "zustand";
import { storage } from "@/base/storage/storage";

/** Under this name the journal is stored; reading it whole would cost every start. */
const JOURNAL_KEY = "pc-qr-payment-journal-v1";

const FETCH_RETRY_DELAY_MS = 30_000;

const useQueueNeedStore = create<{ isNeeded: boolean }>()(() => ({ isNeeded: false }));

/** There is an order whose merchant may have to be told something. */
export const requestPcQrNotificationQueue = (): void =>
  useQueueNeedStore.setState({ isNeeded: true });

/** Loads and starts the queue when there is a journal, or with the first order that is looked at. */
export function usePcQrNotificationQueue(): void {
  const isNeeded = useQueueNeedStore((state) => state.isNeeded);
  useEffect(() => {
    storage.getItem(JOURNAL_KEY).then(
      (text) => text !== null && requestPcQrNotificationQueue(),
      // Whether there is one shows when the device can be read: the queue tries again.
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
          console.warn("Merchants can't be told of payments yet:", error);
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
