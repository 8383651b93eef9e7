import { create } from "zustand";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";

/** The transfer whose progress page covers the app. There's only one at a time. */
export type OtherAssetsPendingSend = {
  assetSymbol: string;
  network: OtherAssetsNetwork;
  loadingText: string;
  /** 0: preparing or approving, 1: signing, 2: submitting and tracking. */
  step?: number;
  /** The first step includes approving the token on the chain. */
  approving?: boolean;
  /** A relay pays the fee of the approval. */
  preparingGasSubsidy?: boolean;
  verifyingOnChain?: boolean;
  completed?: boolean;
};

type SendFlowState = {
  pendingTransaction: OtherAssetsPendingSend | undefined;
  /** Runs once the progress page has shown the last step. */
  completionCallback: (() => void) | undefined;
  /** Ignores earlier steps of the same transfer. */
  showPending: (next: OtherAssetsPendingSend) => void;
  setPendingStep: (step: number, approving: boolean) => void;
  /** Runs `callback` immediately if no progress is shown. */
  markPendingCompleted: (callback: () => void) => void;
  consumeCompletion: () => void;
  hidePending: () => void;
};

const SHOWN = [
  "assetSymbol",
  "loadingText",
  "network",
  "step",
  "approving",
  "preparingGasSubsidy",
  "verifyingOnChain",
  "completed",
] as const;

export const useOtherAssetsSendFlowStore = create<SendFlowState>()((set, get) => ({
  pendingTransaction: undefined,
  completionCallback: undefined,
  showPending: (given) =>
    set((state) => {
      const current = state.pendingTransaction;
      if (!current) return { pendingTransaction: given };
      const isSameAsset =
        current.assetSymbol === given.assetSymbol && current.network === given.network;
      const staysVerifying = current.verifyingOnChain && isSameAsset && current.step === given.step;
      const next = staysVerifying ? { ...given, verifyingOnChain: true } : given;
      const goesBack =
        isSameAsset &&
        !current.completed &&
        !next.completed &&
        current.step !== undefined &&
        next.step !== undefined &&
        next.step < current.step;
      const isSame = SHOWN.every((field) => current[field] === next[field]);
      return goesBack || isSame ? state : { pendingTransaction: next };
    }),
  setPendingStep: (step, approving) =>
    set((state) => {
      const current = state.pendingTransaction;
      if (!current || (current.step !== undefined && step < current.step)) return state;
      if (current.step === step && current.approving === approving) return state;
      return { pendingTransaction: { ...current, step, approving } };
    }),
  markPendingCompleted: (callback) => {
    const current = get().pendingTransaction;
    if (!current) return callback();
    set({ pendingTransaction: { ...current, completed: true }, completionCallback: callback });
  },
  consumeCompletion: () => {
    const callback = get().completionCallback;
    if (!callback) return;
    set({ completionCallback: undefined });
    callback();
  },
  hidePending: () => set({ pendingTransaction: undefined, completionCallback: undefined }),
}));
