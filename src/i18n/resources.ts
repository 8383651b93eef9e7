import { englishCatalogue } from "./en-US/catalogue";
import type { Catalogue } from "./keys";
import { SUPPORTED_LANG_OPTIONS, type LanguageCode } from "./languages";

/**
 * Where each language's texts come from. English is the fallback of every lookup and always there; any
 * other language is a file of its own that is fetched when it is chosen:
 * `es: async () => (await import("./es/catalogue")).spanishCatalogue`
 */
export const resources: Partial<Record<LanguageCode, () => Promise<Catalogue>>> = {
  "en-US": () => Promise.resolve(englishCatalogue),
};

/** What a picker offers: languages whose texts exist. */
export const OFFERED_LANGS = SUPPORTED_LANG_OPTIONS.filter(({ value }) => value in resources);
