import { create } from "zustand";
import { i18n } from "@/i18n/i18n";
import { DEFAULT_LANG, isSupportedLang } from "@/i18n/languages";
import { retry } from "../async/retry";
import { createPersistedStore } from "../storage/persistedStore";
import type { ColorMode } from "../theme/palette";
import { SETTINGS_STORE } from "./savedLanguage";
import { changeAppStatusBarStyle } from "./statusBar";

export type AppSettings = {
  lang: string;
  /** If it's undefined, the app follows the system. */
  colorMode: ColorMode | undefined;
  isBiometricSupport: boolean;
  /** The kinds of biometrics that the device reported when the passcode was set. */
  typeSupportBiometric: number[];
  isDeviceSupportBiometric: boolean;
  isOpenedModalDevice: boolean;
  isFinishStepIntroduction: boolean;
  isIntroductionLangSetup: boolean;
  usePreviewData: boolean;
  previewToviAutoConsolidation: boolean;
  requireTxVerification: boolean;
};

type Setters = {
  [Name in keyof AppSettings as `set${Capitalize<Name>}`]: (value: AppSettings[Name]) => void;
};

const DEFAULTS: AppSettings = {
  lang: DEFAULT_LANG,
  colorMode: undefined,
  isBiometricSupport: true,
  typeSupportBiometric: [],
  isDeviceSupportBiometric: false,
  isOpenedModalDevice: false,
  isFinishStepIntroduction: false,
  isIntroductionLangSetup: false,
  usePreviewData: false,
  previewToviAutoConsolidation: false,
  requireTxVerification: true,
};

const FIELDS = Object.keys(DEFAULTS) as (keyof AppSettings)[];

const TEXTS_RETRY_DELAYS_MS = [1000, 4000, 15_000];

/** A slow connection must not keep users from their wallet. They see English until the translations are loaded. */
const MAX_WAIT_FOR_TEXTS_MS = 3000;

/**
 * Whether screens can be shown: either the translations are loaded, or they're taking too long and English is used for
 * now.
 */
const useTextsStore = create(() => ({ areSettled: false }));
const settleTexts = () => useTextsStore.setState({ areSettled: true });

export const useAreTextsSettled = (): boolean => useTextsStore((state) => state.areSettled);

export const whenTextsAreSettled = (): Promise<void> =>
  new Promise((resolve) => {
    if (useTextsStore.getState().areSettled) return resolve();
    const stop = useTextsStore.subscribe(() => {
      stop();
      resolve();
    });
  });

/** The app is in English until the translations are loaded, and stays that way if they can't be. */
function applyLanguage(lang: string): void {
  const apply = async () => {
    // The user may have chosen another language between two attempts.
    if (useAppSettingsStore.getState().lang === lang) await i18n.changeLanguage(lang);
    settleTexts();
  };
  setTimeout(settleTexts, MAX_WAIT_FOR_TEXTS_MS);
  retry(apply, { delays: TEXTS_RETRY_DELAYS_MS }).catch((error: unknown) =>
    console.warn(`The translations for "${lang}" couldn't be loaded:`, error),
  );
}

export const useAppSettingsStore = createPersistedStore<AppSettings & Setters, AppSettings>(
  {
    name: SETTINGS_STORE,
    saved: (state) => Object.fromEntries(FIELDS.map((name) => [name, state[name]])) as AppSettings,
    restore: (saved) => ({
      ...saved,
      lang: isSupportedLang(saved.lang) ? saved.lang : DEFAULT_LANG,
    }),
    onLoaded: (state) => {
      applyLanguage(state?.lang ?? DEFAULT_LANG);
      changeAppStatusBarStyle(state?.colorMode);
    },
  },
  (set) => ({
    ...DEFAULTS,
    setLang: (lang) => set({ lang }),
    setColorMode: (colorMode) => set({ colorMode }),
    setIsBiometricSupport: (isBiometricSupport) => set({ isBiometricSupport }),
    setTypeSupportBiometric: (typeSupportBiometric) => set({ typeSupportBiometric }),
    setIsDeviceSupportBiometric: (isDeviceSupportBiometric) => set({ isDeviceSupportBiometric }),
    setIsOpenedModalDevice: (isOpenedModalDevice) => set({ isOpenedModalDevice }),
    setIsFinishStepIntroduction: (isFinishStepIntroduction) => set({ isFinishStepIntroduction }),
    setIsIntroductionLangSetup: (isIntroductionLangSetup) => set({ isIntroductionLangSetup }),
    setUsePreviewData: (usePreviewData) => set({ usePreviewData }),
    setPreviewToviAutoConsolidation: (previewToviAutoConsolidation) =>
      set({ previewToviAutoConsolidation }),
    setRequireTxVerification: (requireTxVerification) => set({ requireTxVerification }),
  }),
);
