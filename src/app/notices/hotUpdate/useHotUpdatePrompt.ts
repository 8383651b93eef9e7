import { useState, useSyncExternalStore } from "react";
import { updates } from "@/platform/updates";
import type { UpdateReport } from "@/platform/updates/types";
import { useAppLockStore } from "@/security/lock/useAppLockStore";

/** Names the downloaded update that waits for a restart; empty when there is none, or no test build runs. */
function pendingUpdateId(): string {
  const { channel, pending, downloaded }: UpdateReport = updates.read();
  if (channel !== "preview" || !pending || !downloaded) return "";
  return downloaded.id ?? downloaded.createdAt?.toISOString() ?? "";
}

/** Test builds offer to restart into newer code; all others take it at their next start. */
export function useHotUpdatePrompt() {
  const update = useSyncExternalStore(updates.onChange, pendingUpdateId);
  const isLocked = useAppLockStore((state) => state.isLocked);
  const [dismissed, setDismissed] = useState("");
  return {
    visible: update !== dismissed && update !== "" && !isLocked,
    dismiss: () => setDismissed(update),
    /** A failure leaves the dialog as it is; the user may press again. */
    restart: () => updates.reload().catch(() => undefined),
  };
}
