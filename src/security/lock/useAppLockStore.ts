import { create } from "zustand";

/**
 * Whatever must not show or act while the app is locked reads this. Locked from the start, until the
 * wrapper over the app's content has told the real state.
 */
export const useAppLockStore = create<{
  isLocked: boolean;
  setIsLocked: (isLocked: boolean) => void;
}>()((set) => ({
  isLocked: true,
  setIsLocked: (isLocked) => set({ isLocked }),
}));
