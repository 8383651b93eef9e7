import { englishCatalogue } from "./en-US/catalogue";
import type { LanguageTexts } from "./keys";
import type { LanguageCode } from "./languages";
import { englishNotices } from "./ownNotices";

/**
 * Loads each language's texts. English is always available, as the fallback for every lookup. Every other language is a
 * file of its own that's loaded when the user picks it.
 */
export const resources: Record<LanguageCode, () => Promise<LanguageTexts>> = {
  "en-US": () => Promise.resolve({ ...englishCatalogue, own: englishNotices }),
  de: async () => (await import("./de/catalogue")).germanTexts,
  es: async () => (await import("./es/catalogue")).spanishTexts,
  fr: async () => (await import("./fr/catalogue")).frenchTexts,
  id: async () => (await import("./id/catalogue")).indonesianTexts,
  it: async () => (await import("./it/catalogue")).italianTexts,
  ko: async () => (await import("./ko/catalogue")).koreanTexts,
  nl: async () => (await import("./nl/catalogue")).dutchTexts,
  pt: async () => (await import("./pt/catalogue")).portugueseTexts,
  ru: async () => (await import("./ru/catalogue")).russianTexts,
  "zh-CN": async () => (await import("./zh-CN/catalogue")).simplifiedChineseTexts,
  "zh-HK": async () => (await import("./zh-HK/catalogue")).traditionalChineseTexts,
};
