import { useMemo, useSyncExternalStore } from "react";
import { i18n, lookUp } from "./i18n";
import type { Namespace, TextValues, Translate } from "./keys";

/**
 * The translate function of a screen: `t("max")` of its own namespace, `t("common:ok")` of any.
 * The screen is drawn again when the language changes.
 */
export function useTranslation<N extends Namespace = never>(namespace?: N) {
  const language = useSyncExternalStore(i18n.onLanguageChanged, () => i18n.language);
  // Bound to the language, so that whatever was memoised with `t` is made anew when it changes.
  const t = useMemo<Translate<N>>(
    () => (key: string, values?: TextValues) => lookUp(key, values, { namespace, language }),
    [language, namespace],
  );
  return { t, language };
}
