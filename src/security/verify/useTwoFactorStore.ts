import { createPersistedStore } from "@/base/storage/persistedStore";

type TwoFactorSettings = {
  /** An authenticator app is set up. */
  totpEnabled: boolean;
  /** A passkey on another device is registered. */
  crossDeviceEnabled: boolean;
  /** Takes effect while one of the two is on. */
  requireForSends: boolean;
  /** The step of the last code that was taken, which is never taken again; -1 for none. */
  lastAcceptedCounter: number;
};

type TwoFactorActions = {
  setTotpEnabled: (totpEnabled: boolean) => void;
  setCrossDeviceEnabled: (crossDeviceEnabled: boolean) => void;
  setRequireForSends: (requireForSends: boolean) => void;
  setLastAcceptedCounter: (lastAcceptedCounter: number) => void;
  reset: () => void;
};

const DEFAULTS: TwoFactorSettings = {
  totpEnabled: false,
  crossDeviceEnabled: false,
  requireForSends: true,
  lastAcceptedCounter: -1,
};

/** Until it has loaded, two-factor reads as off: whoever guards something waits for `persist.whenLoaded`. */
export const useTwoFactorStore = createPersistedStore<
  TwoFactorSettings & TwoFactorActions,
  TwoFactorSettings
>(
  {
    name: "two-factor-storage",
    // The second factor must not go off without the user's word.
    waitWhenDamaged: true,
    saved: ({ totpEnabled, crossDeviceEnabled, requireForSends, lastAcceptedCounter }) => ({
      totpEnabled,
      crossDeviceEnabled,
      requireForSends,
      lastAcceptedCounter,
    }),
  },
  (set) => ({
    ...DEFAULTS,
    // The next authenticator has a secret of its own, and with it codes that nobody has used.
    setTotpEnabled: (totpEnabled) =>
      set(totpEnabled ? { totpEnabled } : { totpEnabled, lastAcceptedCounter: -1 }),
    setCrossDeviceEnabled: (crossDeviceEnabled) => set({ crossDeviceEnabled }),
    setRequireForSends: (requireForSends) => set({ requireForSends }),
    setLastAcceptedCounter: (lastAcceptedCounter) => set({ lastAcceptedCounter }),
    reset: () => set(DEFAULTS),
  }),
);

export const selectIsTwoFactorEnabled = (state: TwoFactorSettings): boolean =>
  state.totpEnabled || state.crossDeviceEnabled;

export const selectRequiresSecondFactorForSends = (state: TwoFactorSettings): boolean =>
  selectIsTwoFactorEnabled(state) && state.requireForSends;
