/*
 * Shows an order's status as a coloured, translated badge. `statusTextOf` turns the service's
 * status into a display text, which then serves as the key for both the colours and the
 * translation. A status it doesn't know is shown untranslated in the fallback colours.
 */
import { StyleSheet } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors, AppColorsLight, type ColorMode } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { StatusBadge } from "@/ui/text/StatusBadge";
import { OrderStatusEnum } from "../payOrder";
import { STATE_TEXT_COLORS } from "@/ui/text/stateColors";

type StatusText = (typeof OrderStatusEnum)[keyof typeof OrderStatusEnum];
type StatusStyle = { backgroundColor: string; color: string };

/**
 * Partial, because the two pending texts have no entry and take the blue fallback in the
 * component. A new display text does the same until it gets colours in both modes.
 */
const STYLES: Record<ColorMode, Partial<Record<StatusText, StatusStyle>>> = {
  dark: {
    Completed: {
      backgroundColor: AppColors.bgGreenTransparent,
      color: STATE_TEXT_COLORS.dark.success,
    },
    Failed: { backgroundColor: AppColors.bgYellowTransparent, color: AppColors.bgWarningPrimary },
    Expired: { backgroundColor: AppColors.divider, color: AppColors.contentTertiary },
  },
  light: {
    Completed: {
      backgroundColor: AppColors.bgGreenTransparent,
      color: STATE_TEXT_COLORS.light.success,
    },
    Failed: { backgroundColor: AppColors.bgYellowTransparent, color: AppColors.bgWarning },
    Expired: { backgroundColor: AppColorsLight.bgDisabled, color: AppColors.contentTertiary },
  },
};

/** Undefined for an unknown status, which is shown as the service sends it. */
export const statusTextOf = (status: string): StatusText | undefined =>
  Object.hasOwn(OrderStatusEnum, status)
    ? OrderStatusEnum[status as keyof typeof OrderStatusEnum]
    : undefined;

export function OrderHistoryStatus({ status }: { status: string }) {
  const { t } = useTranslation("wallet");
  const { colorMode, colorScheme } = useColorMode();
  const statusText = statusTextOf(status);
  // "exhausted" becomes "Failed" and gets the yellow background. "pending_payment" becomes
  // "Pending Payment", which has no entry, so it ends up blue like an unknown status, but with a
  // translated label.
  const style = (statusText && STYLES[colorMode][statusText]) ?? {
    backgroundColor: AppColors.bgBlueTransparent,
    color: colorScheme.lightBlue,
  };
  return (
    <StatusBadge {...style} style={styles.pill}>
      {statusText ? t(`swap.${statusText}`) : status}
    </StatusBadge>
  );
}

const styles = StyleSheet.create({
  pill: { paddingHorizontal: 12, paddingVertical: 2 },
});
