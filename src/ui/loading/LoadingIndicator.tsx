/*
 * Wraps the platform's spinner with defaults for size and color; other props are spread last, so a
 * caller can replace the translated label.
 */
import { ActivityIndicator, type ActivityIndicatorProps } from "react-native";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";

/** A spinner with a label for screen readers. */
export function LoadingIndicator({
  size = 14,
  color = AppColors.primary,
  ...rest
}: ActivityIndicatorProps) {
  const { t } = useTranslation("common");
  return <ActivityIndicator aria-label={t("loading")} size={size} color={color} {...rest} />;
}
