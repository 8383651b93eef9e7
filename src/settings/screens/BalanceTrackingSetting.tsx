/*
 * Draws a settings row that starts the enabling of balance tracking when pressed; the work itself
 * is done by the handler from useEnableBalanceTracking.
 */
import { useTranslation } from "@/i18n/useTranslation";
import { useEnableBalanceTracking } from "@/layer2/useEnableBalanceTracking";
import { SelectModalTriggerButtonButton } from "@/ui/fields/SelectModalTriggerButtonButton";
import { LineIcon } from "@/ui/icons/LineIcon";
import { useColorMode } from "@/base/settings/useColorMode";

/**
 * Passed to the row as a component, not as an element, so that it can receive a size. The icon
 * takes up 80% of it, for example 16 of 20.
 */
function TrendIcon({ size }: { size: number }) {
  return (
    <LineIcon name="trend" size={size * 0.8} color={useColorMode().colorScheme.lightestGray} />
  );
}

/** Registers the account with the layer-2 service, including its layer-2 address and its KELV balance. */
export function BalanceTrackingSetting() {
  const { t } = useTranslation("vexa");
  const { colorScheme } = useColorMode();
  const { handleEnableBalanceTracking } = useEnableBalanceTracking();
  return (
    <SelectModalTriggerButtonButton
      RenderLeftIcon={TrendIcon}
      title={t("enableBalanceTracking.title")}
      RenderRightIcon={<LineIcon name="chevronRight" size={18} color={colorScheme.grayPrimary} />}
      onPress={() => void handleEnableBalanceTracking()}
    />
  );
}
