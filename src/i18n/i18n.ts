import { createInstance } from "i18next";
import { pageLanguage } from "@/platform/pageLanguage";
import { englishCatalogue } from "./en-US/catalogue";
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
  // React Native draws text, not markup: an escaped "&" would show as "&amp;".
  interpolation: { escapeValue: false },
});

type LookupOptions = { namespace?: Namespace; language?: LanguageCode };

/** Finding a text takes its time, and screens are drawn again and again. */
const cachedTexts = new Map<string, string>();

/** A text of the language in use, which is there in full. */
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

/** One lookup. Values go in as plain replacements, so that a `count` picks no plural form. */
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
 * Fetches the language's texts, then switches every screen to it. Rejects, with the old language in
 * force, when they could not be fetched. A language that is not offered becomes English.
 */
async function changeLanguage(wanted: string): Promise<void> {
  const code: LanguageCode = isSupportedLang(wanted) ? wanted : DEFAULT_LANG;
  const change = ++latestChange;
  if (!texts.hasResourceBundle(code, "common")) {
    for (const [namespace, content] of Object.entries(await resources[code]())) {
      texts.addResourceBundle(code, namespace, content);
    }
  }
  // The user may have picked another one while this one was on its way.
  if (change !== latestChange) return;
  await texts.changeLanguage(code);
  pageLanguage.set(code);
}

/** The app's texts for code outside screens; screens take `useTranslation`. */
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
