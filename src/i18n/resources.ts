import { englishCatalogue } from "./en-US/catalogue";
import type { LanguageTexts } from "./keys";
import type { LanguageCode } from "./languages";
import { englishNotices } from "./ownNotices";

/**
 * Where each language's texts come from. English is the fallback of every lookup and always there; any
 * other language is a file of its own that is fetched when it is chosen.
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
