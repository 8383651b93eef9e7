import { createInstance } from "i18next";
import { pageLanguage } from "@/platform/pageLanguage";
import { englishCatalogue } from "./en-US/catalog";
import type { Namespace, TextValues, Translate } from "./keys";
import { DEFAULT_LANG, isSupportedLang, SUPPORTED_LANG_LIST, type LanguageCode } from "./languages";
import { englishNotices } from "./ownNotices";
import { resources } from "./resources";

const texts = createInstance();

void texts.init({
  resources: { [DEFAULT_LANG]: { ...englishCatalogue, own: englishNotices } },
  lng: DEFAULT_LANG,
  fallbackLng: DEFAULT_LANG,
  supportedLngs: SUPPORTED_LANG_LIST,
  load: "currentOnly",
  ns: [...Object.keys(englishCatalogue), "own"],
  defaultNS: "common",
  initAsync: false,
  // React Native shows plain text, not HTML: an escaped "&" would show as "&amp;".
  interpolation: { escapeValue: false },
});

type LookupOptions = { namespace?: Namespace; language?: LanguageCode };

/** Lookups are slow, and screens render often. */
const cachedTexts = new Map<string, string>();

/** Looks up a text in `options.language`, or in the current language by default. */
export function lookUp(
  key: string,
  values: TextValues | undefined,
  options: LookupOptions = {},
): string {
  if (values || !options.language) return translate(key, values, options);
  const cacheKey = [options.language, options.namespace, key].join();
  const text = cachedTexts.get(cacheKey) ?? translate(key, values, options);
  cachedTexts.set(cacheKey, text);
  return text;
}

/** Values are inserted as plain replacements, so that a value named `count` doesn't select a plural form. */
function translate(key: string, values: TextValues = {}, options: LookupOptions): string {
  const { defaultValue, ...rest } = values;
  const replace = Object.fromEntries(
    Object.entries(rest).map(([name, value]) => [name, value ?? ""]),
  );
  return texts.t(key, {
    ...(options.namespace && { ns: options.namespace }),
    ...(options.language && { lng: options.language }),
    ...(defaultValue != null && { defaultValue: String(defaultValue) }),
    replace,
  });
}

let latestChange = 0;

/**
 * Loads the language's translations, then switches every screen to it. If loading fails, this rejects and the old
 * language stays. If the language isn't offered, English is used instead.
 */
async function changeLanguage(wanted: string): Promise<void> {
  const code: LanguageCode = isSupportedLang(wanted) ? wanted : DEFAULT_LANG;
  const change = ++latestChange;
  if (!texts.hasResourceBundle(code, "common")) {
    for (const [namespace, content] of Object.entries(await resources[code]())) {
      texts.addResourceBundle(code, namespace, content);
    }
  }
  // The user may have picked another language while this one was loading.
  if (change !== latestChange) return;
  await texts.changeLanguage(code);
  pageLanguage.set(code);
}

/** The app's texts for code outside components. Components use `useTranslation`. */
export const i18n = {
  t: ((key, values) => lookUp(key, values)) as Translate,
  get language(): LanguageCode {
    return texts.language as LanguageCode;
  },
  changeLanguage,
  onLanguageChanged(listener: () => void): () => void {
    texts.on("languageChanged", listener);
    return () => texts.off("languageChanged", listener);
  },
};
