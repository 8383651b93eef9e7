import { toDate } from "@/base/dates/txDateTime";
import { formatDate } from "@/base/dates/formatDate";
import { DEFAULT_LANG } from "@/i18n/languages";

/** "05 Mar 2026 14:07" by the device's clock; a text that is no date stays as it came. */
export function remitTime(text = ""): string {
  const date = toDate(text);
  return date ? formatDate({ date, lng: DEFAULT_LANG, formatTemplate: "dd MMM yyyy HH:mm" }) : text;
}
