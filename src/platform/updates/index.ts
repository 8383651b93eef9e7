import * as client from "expo-updates";
import type { UpdateReport, Updates } from "./types";

function downloaded(): UpdateReport["downloaded"] {
  const { downloadedManifest, rollback } = client.latestContext;
  if (downloadedManifest) {
    const createdAt =
      "createdAt" in downloadedManifest ? new Date(downloadedManifest.createdAt) : undefined;
    return { id: downloadedManifest.id, createdAt };
  }
  // A rollback to the code that came with the package counts as an update without an ID.
  return rollback ? { createdAt: new Date(rollback.commitTime) } : undefined;
}

export const updates = {
  read: () => ({
    channel: client.channel ?? undefined,
    pending: client.latestContext.isUpdatePending,
    downloaded: downloaded(),
  }),
  onChange: (listener) => {
    const subscription = client.addUpdatesStateChangeListener(() => listener());
    return () => subscription.remove();
  },
  reload: () => client.reloadAsync(),
  // Only matters in the browser: on phones, all of the app's code is on the device.
  isOutdated: async () => false,
} satisfies Updates;
