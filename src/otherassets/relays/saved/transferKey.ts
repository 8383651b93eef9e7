// Where the transfer relay's signed requests are saved. Home screens import this too, so nothing here may load a
// chain's library.
import type { NetworkMode } from "@/base/config/networkModes";
import type { GaslessSubmission } from "./savedRequest";
import {
  gaslessSubmissionKey,
  readGaslessSubmission,
  SavedRequestUnavailableError,
  type SubmissionKey,
} from "./submissionStore";

export type TransferKey = SubmissionKey<GaslessSubmission>;

/** A sender has at most one saved transfer per network. */
export const transferSubmissionKey = (
  networkMode: NetworkMode,
  network: string,
  sender: string,
): TransferKey => gaslessSubmissionKey("transfer", networkMode, network, sender);

/** Also returns null for a damaged request, but doesn't remove it. Only a run does that, and it tells the user. */
export const readValidTransfer = (key: TransferKey): Promise<GaslessSubmission | null> =>
  readGaslessSubmission(key).catch((error: unknown) => {
    if (error instanceof SavedRequestUnavailableError) return null;
    throw error;
  });
