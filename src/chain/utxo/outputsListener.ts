import type { AccountListener } from "@/user/accounts/accountListeners";
import { isUtxoSplitJobFor, useUtxoSplitJobStore } from "../payment/outputs/useUtxoSplitJobStore";
import { clearProgress } from "./manual/consolidationProgress";

/** Merging and splitting end with their account: brought back one day, it must not go on spending fees by itself. */
export const outputsListener: AccountListener = {
  onDelete: async ({ account, networkMode, secretsShared }) => {
    const { detectorRootKey, shortAddress } = account;
    if (!detectorRootKey || !shortAddress || secretsShared) return;
    const { job, clear } = useUtxoSplitJobStore.getState();
    if (isUtxoSplitJobFor(job, networkMode, shortAddress)) clear();
    await clearProgress(shortAddress);
  },
  warning: "Failed to clear UTXO consolidation data during account deletion:",
};
