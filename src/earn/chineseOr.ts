// Some texts of trading and earning have set Chinese words. Every other language takes those of its catalogue.
import { i18n } from "@/i18n/i18n";
import type { TextKey, TextValues } from "@/i18n/keys";

export const chineseOr = (chinese: string, otherwise: TextKey, values?: TextValues): string =>
  i18n.language === "zh-CN" ? chinese : i18n.t(otherwise, values);
