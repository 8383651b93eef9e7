import { create } from "zustand";
import type { ModalName } from "./modalNames";

type ModalState = {
  openModals: Partial<Record<ModalName, boolean>>;
  /** A service refuses this version. Holds until the app is started anew. */
  forceUpdatePrompt: boolean;
  maintenancePrompt: boolean;
  /** What the update dialog shows at present; announcements wait for it. */
  updatePrompt: { visible: boolean; force: boolean };
  open: (name: ModalName) => void;
  close: (name: ModalName) => void;
  requestForceUpdatePrompt: () => void;
  requestMaintenancePrompt: () => void;
  dismissMaintenancePrompt: () => void;
  setUpdatePrompt: (visible: boolean, force: boolean) => void;
};

/** Dialogs and sheets that are open; lives as long as the app runs. */
export const useModalStore = create<ModalState>()((set) => ({
  openModals: {},
  forceUpdatePrompt: false,
  maintenancePrompt: false,
  updatePrompt: { visible: false, force: false },
  open: (name) => set(({ openModals }) => ({ openModals: { ...openModals, [name]: true } })),
  close: (name) => set(({ openModals }) => ({ openModals: { ...openModals, [name]: false } })),
  requestForceUpdatePrompt: () => set({ forceUpdatePrompt: true }),
  requestMaintenancePrompt: () => set({ maintenancePrompt: true }),
  dismissMaintenancePrompt: () => set({ maintenancePrompt: false }),
  setUpdatePrompt: (visible, force) => set({ updatePrompt: { visible, force } }),
}));
