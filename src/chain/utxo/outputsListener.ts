import type { AccountListener } from "@/user/accounts/accountListeners";
import { isUtxoSplitJobFor, useUtxoSplitJobStore } from "../payment/outputs/useUtxoSplitJobStore";
import { clearProgress } from "./manual/consolidationProgress";

/**
 * Merging and splitting end when their account is deleted. If the account is restored later, it must not start paying
 * fees on its own.
 */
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
