/** Every language with a catalog, in the order they're offered. */
export const SUPPORTED_LANGS = {
  DE: "de",
  EN: "en-US",
  ES: "es",
  FR: "fr",
  IT: "it",
  ID: "id",
  KO: "ko",
  NL: "nl",
  PT: "pt",
  RU: "ru",
  ZH_CN: "zh-CN",
  ZH_HK: "zh-HK",
} as const;

export type LanguageCode = (typeof SUPPORTED_LANGS)[keyof typeof SUPPORTED_LANGS];

export const DEFAULT_LANG = SUPPORTED_LANGS.EN;

/** These languages are included in the app, but not offered until someone has proofread them. */
export const HIDDEN_LANGS: readonly LanguageCode[] = ["de", "ru", "id"];

const OWN_NAMES: Record<LanguageCode, string> = {
  de: "Deutsch",
  "en-US": "English",
  es: "Español",
  fr: "Français",
  it: "Italiano",
  id: "Bahasa Indonesia",
  ko: "한국어",
  nl: "Nederlands",
  pt: "Português",
  ru: "Русский",
  "zh-CN": "简体中文",
  "zh-HK": "繁體中文",
};

export const SUPPORTED_LANG_LIST: readonly LanguageCode[] = Object.values(SUPPORTED_LANGS).filter(
  (code) => !HIDDEN_LANGS.includes(code),
);

export const SUPPORTED_LANG_OPTIONS = SUPPORTED_LANG_LIST.map((value) => ({
  value,
  label: OWN_NAMES[value],
}));

export const isSupportedLang = (code: string): code is LanguageCode =>
  SUPPORTED_LANG_LIST.some((supported) => supported === code);
