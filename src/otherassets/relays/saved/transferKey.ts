// Where a transfer for the transfer relay is kept. Homes ask for it, too: nothing here loads a chain's library.
import type { NetworkMode } from "@/base/config/networkModes";
import type { GaslessSubmission } from "./savedRequest";
import {
  gaslessSubmissionKey,
  readGaslessSubmission,
  SavedRequestUnavailableError,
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
export const readValidTransfer = (key: TransferKey): Promise<GaslessSubmission | null> =>
  readGaslessSubmission(key).catch((error: unknown) => {
    if (error instanceof SavedRequestUnavailableError) return null;
    throw error;
  });
