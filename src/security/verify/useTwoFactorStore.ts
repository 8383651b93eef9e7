import { createPersistedStore } from "@/base/storage/persistedStore";

type TwoFactorSettings = {
  /** Whether an authenticator app is set up. */
  totpEnabled: boolean;
  /** Whether a passkey on another device is registered. */
  crossDeviceEnabled: boolean;
  /** Only takes effect while one of the two factors is on. */
  requireForSends: boolean;
  /** The time step of the last accepted code, so that no code is accepted twice. -1 if there's none. */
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

/**
 * Until this store has loaded, two-factor reads as off, so code that guards something must wait for
 * `persist.whenLoaded`.
 */
export const useTwoFactorStore = createPersistedStore<
  TwoFactorSettings & TwoFactorActions,
  TwoFactorSettings
>(
  {
    name: "two-factor-storage",
    // Never turn off the second factor without asking the user.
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
    // The next authenticator has its own secret, so none of its codes have been used.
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
