import { create } from "zustand";

/**
 * For anything that must not show or act while the app is locked. Starts out locked, until `LockScreenWrapper` sets the
 * real state.
 */
export const useAppLockStore = create<{
  isLocked: boolean;
  setIsLocked: (isLocked: boolean) => void;
}>()((set) => ({
  isLocked: true,
  setIsLocked: (isLocked) => set({ isLocked }),
}));
