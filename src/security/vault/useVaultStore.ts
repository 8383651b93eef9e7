import { create } from "zustand";
import type { VaultStatus } from "@/platform/secureVault/types";

/** "degraded": something failed, or keys are missing. */
export type VaultMode = "vault" | "degraded";

type Report = {
  mode: VaultMode;
  status?: VaultStatus;
  /** Names of the accounts and wallets whose keys are nowhere. */
  missing?: string[];
  error?: string;
};

type VaultState = Omit<Report, "mode"> & {
  /**
   * The accounts in memory have got their secrets, as far as these could be had. Whatever needs keys waits
   * for it.
   */
  isReady: boolean;
  mode?: VaultMode;
  missing: string[];
  setReady: (report: Report) => void;
};

export const useVaultStore = create<VaultState>()((set) => ({
  isReady: false,
  missing: [],
  setReady: ({ mode, status, missing = [], error }) =>
    set({ isReady: true, mode, status, missing, error }),
}));
