import { isValid } from "date-fns/isValid";
import { DEFAULT_LANG, type LanguageCode } from "@/i18n/languages";
import { DATE_LOCALES, formatDate } from "./formatDate";

const PATTERNS: Partial<Record<LanguageCode, string>> = {
  "en-US": "MMM dd, yyyy HH:mm",
  "zh-CN": "yyyy 年 MM 月 dd 日 HH:mm",
  "zh-HK": "yyyy 年 MM 月 dd 日 HH:mm",
  ko: "yyyy년 MM월 dd일 HH:mm",
};

type TxTime = Date | number | string | null | undefined;

/** Smaller numbers are seconds, which some services use. As milliseconds, they'd be in 1973 or earlier. */
const MIN_MILLISECONDS = 1e11;

const fromNumber = (time: number): Date | undefined =>
  time === 0 ? undefined : new Date(Math.abs(time) < MIN_MILLISECONDS ? time * 1000 : time);

/** Parses the time of a transaction, in any format that the services use. Undefined if it's 0 or invalid. */
export function toDate(value: TxTime): Date | undefined {
  if (value == null) return undefined;
  const given = typeof value === "string" ? value.trim() : value;
  const isCount = typeof given === "number" || (typeof given === "string" && /^-?\d+$/.test(given));
  const date = isCount ? fromNumber(Number(given)) : new Date(given);
  return isValid(date) ? date : undefined;
}

type Options = { date: TxTime; lng: string; fallback?: string };

/** The date and time of a transaction, to the minute, in the user's language and the device's time zone. */
export function formatTxDateTime({ date: given, lng, fallback = "-" }: Options): string {
  const date = toDate(given);
  if (!date) return fallback;
  const language = Object.hasOwn(DATE_LOCALES, lng) ? (lng as LanguageCode) : DEFAULT_LANG;
  const formatTemplate = PATTERNS[language] ?? "dd MMMM yyyy HH:mm";
  return formatDate({ date, lng: language, formatTemplate });
}
