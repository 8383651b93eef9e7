import type { Locale } from "date-fns";
import { format, type FormatOptions } from "date-fns/format";
import { isValid } from "date-fns/isValid";
// Imported one by one, because the package's list of all locales would add ninety languages to the app.
import { de } from "date-fns/locale/de";
import { enUS } from "date-fns/locale/en-US";
import { es } from "date-fns/locale/es";
import { fr } from "date-fns/locale/fr";
import { id } from "date-fns/locale/id";
import { it } from "date-fns/locale/it";
import { ko } from "date-fns/locale/ko";
import { nl } from "date-fns/locale/nl";
import { pt } from "date-fns/locale/pt";
import { ru } from "date-fns/locale/ru";
import { zhCN } from "date-fns/locale/zh-CN";
import { zhHK } from "date-fns/locale/zh-HK";
import { DEFAULT_LANG, type LanguageCode } from "@/i18n/languages";

// Includes hidden languages, so that their dates are ready when their translations are.
export const DATE_LOCALES: Record<LanguageCode, Locale> = {
  de,
  "en-US": enUS,
  es,
  fr,
  it,
  id,
  ko,
  nl,
  pt,
  ru,
  "zh-CN": zhCN,
  "zh-HK": zhHK,
};

const PATTERNS: Partial<Record<LanguageCode, string>> = {
  "en-US": "MMM dd, yyyy",
  "zh-CN": "yyyy 年 MM 月 dd 日",
  ko: "yyyy년 MM월 dd일",
};

const hasLocale = (code: string): code is LanguageCode => Object.hasOwn(DATE_LOCALES, code);

type Options = {
  /** A date, or a time in milliseconds. */
  date: Date | number;
  lng: string;
  formatTemplate?: string;
  options?: FormatOptions;
};

/** Formats a date in the user's language and the device's time zone. Returns an empty string if the date is invalid. */
export function formatDate({ date, lng, formatTemplate, options }: Options): string {
  if (!isValid(date)) return "";
  const language = hasLocale(lng) ? lng : DEFAULT_LANG;
  const pattern = formatTemplate ?? PATTERNS[language] ?? "dd MMMM, yyyy";
  return format(date, pattern, { ...options, locale: DATE_LOCALES[language] });
}
