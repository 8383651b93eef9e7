import { createPersistedStore } from "@/base/storage/persistedStore";

type Preferences = {
  otherAssetsHideSmallTransfers: boolean;
  otherAssetsHideSmallAssets: boolean;
  nvtHideSmallAssets: boolean;
  hideBalances: boolean;
  /** When to offer a postponed update again (in milliseconds since 1970), and its version. */
  updateSkipUntil: number | null;
  updateSkipVersion: string | null;
};

type Setters = {
  [Name in keyof Preferences as `set${Capitalize<Name>}`]: (value: Preferences[Name]) => void;
};

export const useUIPreferencesStore = createPersistedStore<Preferences & Setters, Preferences>(
  {
    name: "ui-preferences-storage",
    saved: (state) => ({
      otherAssetsHideSmallTransfers: state.otherAssetsHideSmallTransfers,
      otherAssetsHideSmallAssets: state.otherAssetsHideSmallAssets,
      nvtHideSmallAssets: state.nvtHideSmallAssets,
      hideBalances: state.hideBalances,
      updateSkipUntil: state.updateSkipUntil,
      updateSkipVersion: state.updateSkipVersion,
    }),
  },
  (set) => ({
    otherAssetsHideSmallTransfers: true,
    otherAssetsHideSmallAssets: false,
    nvtHideSmallAssets: false,
    hideBalances: false,
    updateSkipUntil: null,
    updateSkipVersion: null,
    setOtherAssetsHideSmallTransfers: (value) => set({ otherAssetsHideSmallTransfers: value }),
    setOtherAssetsHideSmallAssets: (value) => set({ otherAssetsHideSmallAssets: value }),
    setNvtHideSmallAssets: (value) => set({ nvtHideSmallAssets: value }),
    setHideBalances: (value) => set({ hideBalances: value }),
    setUpdateSkipUntil: (value) => set({ updateSkipUntil: value }),
    setUpdateSkipVersion: (value) => set({ updateSkipVersion: value }),
  }),
);
