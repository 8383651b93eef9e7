import { create } from "zustand";
import type { ModalName } from "./modalNames";

type ModalState = {
  openModals: Partial<Record<ModalName, boolean>>;
  /** A service has refused this version of the app. Stays true until the app restarts. */
  forceUpdatePrompt: boolean;
  maintenancePrompt: boolean;
  /** The state of the update dialog. Announcements wait until it's closed. */
  updatePrompt: { visible: boolean; force: boolean };
  open: (name: ModalName) => void;
  close: (name: ModalName) => void;
  requestForceUpdatePrompt: () => void;
  requestMaintenancePrompt: () => void;
  dismissMaintenancePrompt: () => void;
  setUpdatePrompt: (visible: boolean, force: boolean) => void;
};

/** The dialogs and sheets that any part of the app can open. Not saved. */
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
