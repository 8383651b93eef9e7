import { useMemo, useSyncExternalStore } from "react";
import { i18n, lookUp } from "./i18n";
import type { Namespace, TextValues, Translate } from "./keys";

/**
 * Returns a component's translate function: `t("max")` finds a text in the given namespace, `t("common:ok")` in any.
 * The component renders again when the language changes.
 */
export function useTranslation<N extends Namespace = never>(namespace?: N) {
  const language = useSyncExternalStore(i18n.onLanguageChanged, () => i18n.language);
  // A new function for each language, so that anything memoized with `t` is computed again when the language changes.
  const t = useMemo<Translate<N>>(
    () => (key: string, values?: TextValues) => lookUp(key, values, { namespace, language }),
    [language, namespace],
  );
  return { t, language };
}
