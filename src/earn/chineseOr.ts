// Some trading and earning texts have a fixed Chinese wording. All other languages use the translations.
import { i18n } from "@/i18n/i18n";
import type { TextKey, TextValues } from "@/i18n/keys";

export const chineseOr = (chinese: string, otherwise: TextKey, values?: TextValues): string =>
  i18n.language === "zh-CN" ? chinese : i18n.t(otherwise, values);
