import { create } from "zustand";
import type { VaultStatus } from "@/platform/secureVault/types";

/** "degraded" means that something failed or keys are missing. */
export type VaultMode = "vault" | "degraded";

type Report = {
  mode: VaultMode;
  status?: VaultStatus;
  /** Names of the accounts and wallets whose keys weren't found. */
  missing?: string[];
  error?: string;
};

type VaultState = Omit<Report, "mode"> & {
  /**
   * True once the accounts in memory have all the secrets that could be read. Anything that needs keys must wait for
   * this.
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
