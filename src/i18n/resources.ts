import { englishCatalogue } from "./en-US/catalog";
import type { LanguageTexts } from "./keys";
import type { LanguageCode } from "./languages";
import { englishNotices } from "./ownNotices";

/**
 * Loads each language's translations. English is always available, as the fallback for every lookup. Every other
 * language is a file of its own that's loaded when the user picks it.
 */
export const resources: Record<LanguageCode, () => Promise<LanguageTexts>> = {
  "en-US": () => Promise.resolve({ ...englishCatalogue, own: englishNotices }),
  de: async () => (await import("./de/catalog")).germanTexts,
  es: async () => (await import("./es/catalog")).spanishTexts,
  fr: async () => (await import("./fr/catalog")).frenchTexts,
  id: async () => (await import("./id/catalog")).indonesianTexts,
  it: async () => (await import("./it/catalog")).italianTexts,
  ko: async () => (await import("./ko/catalog")).koreanTexts,
  nl: async () => (await import("./nl/catalog")).dutchTexts,
  pt: async () => (await import("./pt/catalog")).portugueseTexts,
  ru: async () => (await import("./ru/catalog")).russianTexts,
  "zh-CN": async () => (await import("./zh-CN/catalog")).simplifiedChineseTexts,
  "zh-HK": async () => (await import("./zh-HK/catalog")).traditionalChineseTexts,
};
