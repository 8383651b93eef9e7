import { toDate } from "@/base/dates/txDateTime";
import { formatDate } from "@/base/dates/formatDate";
import { DEFAULT_LANG } from "@/i18n/languages";

/** "05 Mar 2026 14:07" in the device's time zone. Strings that aren't dates are returned unchanged. */
export function remitTime(text = ""): string {
  const date = toDate(text);
  return date ? formatDate({ date, lng: DEFAULT_LANG, formatTemplate: "dd MMM yyyy HH:mm" }) : text;
}
