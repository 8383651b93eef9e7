// Country names and calling codes. They're loaded when a form first needs them, and only in the current language.
import { useEffect, useState } from "react";

type Country = { code: string; name: string };
type DialCountry = Country & { dialCode: string };
/** Some countries have several names. The first is the official one. */
type Catalog = { countries: Record<string, string | string[]> };

const CATALOGS: Partial<Record<string, () => Promise<Catalog>>> = {
  de: () => import("i18n-iso-countries/langs/de.json"),
  en: () => import("i18n-iso-countries/langs/en.json"),
  es: () => import("i18n-iso-countries/langs/es.json"),
  fr: () => import("i18n-iso-countries/langs/fr.json"),
  id: () => import("i18n-iso-countries/langs/id.json"),
  it: () => import("i18n-iso-countries/langs/it.json"),
  ko: () => import("i18n-iso-countries/langs/ko.json"),
  nl: () => import("i18n-iso-countries/langs/nl.json"),
  pt: () => import("i18n-iso-countries/langs/pt.json"),
  ru: () => import("i18n-iso-countries/langs/ru.json"),
  zh: () => import("i18n-iso-countries/langs/zh.json"),
};

type Names = Map<string, string>;
const loaded = new Map<string, Names>();
let dialCodes: ReadonlyMap<string, string> = new Map();
const countryLists = new Map<string, Country[]>();
const dialLists = new Map<string, DialCountry[]>();

/**
 * The app's language codes can include a region, but the catalogs don't. So Traditional Chinese gets the simplified
 * names.
 */
export const isoLang = (language: string | undefined): string =>
  (language || "en").slice(0, 2).toLowerCase();

/** Resolves once the names are loaded. Until then, there are none. */
export async function loadCountryNames(language: string): Promise<void> {
  const iso = isoLang(language);
  if (loaded.has(iso)) return;
  const [catalog, { DIAL_CODES }] = await Promise.all([CATALOGS[iso]?.(), import("./dialCodes")]);
  dialCodes = DIAL_CODES;
  const { countries = {} } = catalog ?? {};
  loaded.set(
    iso,
    new Map(Object.entries(countries).map(([code, name]) => [code, [name].flat()[0] ?? code])),
  );
}

const namesIn = (language: string): Names | undefined => loaded.get(isoLang(language));

export const countryName = (code: string, language: string): string | undefined =>
  namesIn(language)?.get(code);

function sortByName<C extends Country>(countries: C[], iso: string): C[] {
  const { compare } = new Intl.Collator(iso);
  return countries.sort((one, other) => compare(one.name, other.name));
}

/** Builds the list once per language, and then always returns the same one. */
function cachedList<C extends Country>(
  lists: Map<string, C[]>,
  language: string,
  make: (names: Names) => C[],
): C[] {
  const iso = isoLang(language);
  const names = loaded.get(iso);
  if (!names) return [];
  const known = lists.get(iso);
  if (known) return known;
  const made = sortByName(make(names), iso);
  lists.set(iso, made);
  return made;
}

export const countriesFor = (language: string): Country[] =>
  cachedList(countryLists, language, (names) => [...names].map(([code, name]) => ({ code, name })));

export const dialCountriesFor = (language: string): DialCountry[] =>
  cachedList(dialLists, language, (names) =>
    [...dialCodes].map(([code, dialCode]) => ({ code, name: names.get(code) ?? code, dialCode })),
  );

/** Digits without "+". Undefined for an unknown country, and until the names are loaded. */
export const dialCodeFor = (countryCode: string): string | undefined =>
  dialCodes.get(countryCode.trim().toUpperCase());

const LOAD_RETRY_DELAY_MS = 5000;

/**
 * Loads the names for a form, and rerenders it once they're there. Retries until it succeeds, since the device may be
 * offline.
 */
export function useAreCountryNamesLoaded(language: string): boolean {
  const [, setLoaded] = useState("");
  useEffect(() => {
    let isMounted = true;
    let retryTimer: ReturnType<typeof setTimeout> | undefined;
    const load = () => {
      loadCountryNames(language).then(
        () => isMounted && setLoaded(language),
        () => {
          if (isMounted) retryTimer = setTimeout(load, LOAD_RETRY_DELAY_MS);
        },
      );
    };
    load();
    return () => {
      isMounted = false;
      clearTimeout(retryTimer);
    };
  }, [language]);
  return namesIn(language) !== undefined;
}
