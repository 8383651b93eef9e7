import { useEffect } from "react";
import { messageOf } from "@/base/errors/messageOf";
import { wait } from "@/base/async/wait";
import { keptTransfers, loadKeptTransfers } from "@/otherassets/kept/transferRepositories";
import { useDepositNoteStore } from "./bridge/useDepositNoteStore";
import { noteOf } from "./write/writeNote";

const POLL_INTERVAL_MS = 15_000;

/** Loads viem, which is large, only if there's something to settle. */
async function settleAll(): Promise<void> {
  await Promise.all([loadKeptTransfers(), useDepositNoteStore.persist.whenLoaded()]);
  if (keptTransfers().some(noteOf)) {
    await (await import("./write/settleWrite")).settleWrites();
  }
  if (useDepositNoteStore.getState().notes.some(({ txid }) => txid)) {
    await (await import("./bridge/depositRecorder")).resumeDeposits();
  }
}

/**
 * Follows up on trading and earning transactions whose outcome is unknown, whichever account is the current one. A
 * legacy account's payment to the bridge can't be looked up.
 */
export function useEarnRecovery(): void {
  useEffect(() => {
    const controller = new AbortController();
    const run = async () => {
      while (!controller.signal.aborted) {
        await settleAll().catch((error: unknown) => {
          console.warn("Failed to check on pending transactions:", messageOf(error));
        });
        await wait(POLL_INTERVAL_MS, controller.signal);
      }
    };
    // Rejects only when the app or a test ends.
    run().catch(() => undefined);
    return () => controller.abort(new Error("The app was closed"));
  }, []);
}
