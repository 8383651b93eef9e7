// Where a transfer for the transfer relay is kept. Homes ask for it, too: nothing here loads a chain's library.
import type { NetworkMode } from "@/base/config/networkModes";
import type { GaslessSubmission } from "./savedRequest";
import {
  gaslessSubmissionKey,
  readGaslessSubmission,
  SavedRequestUnavailable,
  type SubmissionKey,
} from "./submissionStore";

export type TransferKey = SubmissionKey<GaslessSubmission>;

/** A sender has one saved transfer on a network at most. */
export const transferSubmissionKey = (
  networkMode: NetworkMode,
  network: string,
  sender: string,
): TransferKey => gaslessSubmissionKey("transfer", networkMode, network, sender);

/** Null also for one that can't be read: only a run may throw it away, and says so. */
export const readSoundTransfer = (key: TransferKey): Promise<GaslessSubmission | null> =>
  readGaslessSubmission(key).catch((error: unknown) => {
    if (error instanceof SavedRequestUnavailable) return null;
    throw error;
  });
