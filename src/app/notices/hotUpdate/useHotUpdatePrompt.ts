import { useState, useSyncExternalStore } from "react";
import { updates } from "@/platform/updates";
import type { UpdateReport } from "@/platform/updates/types";
import { useAppLockStore } from "@/security/lock/useAppLockStore";

/** The ID of a downloaded update that needs a restart; empty if there's none or this isn't a test build. */
function pendingUpdateId(): string {
  const { channel, pending, downloaded }: UpdateReport = updates.read();
  if (channel !== "preview" || !pending || !downloaded) return "";
  return downloaded.id ?? downloaded.createdAt?.toISOString() ?? "";
}

/** Test builds offer to restart into the new version. Other builds switch to it the next time they start. */
export function useHotUpdatePrompt() {
  const update = useSyncExternalStore(updates.onChange, pendingUpdateId);
  const isLocked = useAppLockStore((state) => state.isLocked);
  const [dismissed, setDismissed] = useState("");
  return {
    visible: update !== dismissed && update !== "" && !isLocked,
    dismiss: () => setDismissed(update),
    /** If it fails, the dialog stays open, and the user can try again. */
    restart: () => updates.reload().catch(() => undefined),
  };
}
