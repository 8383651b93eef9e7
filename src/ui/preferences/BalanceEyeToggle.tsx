import { memo } from "react";
import type { ViewStyle } from "react-native";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "../buttons/IconTouch";
import { LineIcon } from "../icons/LineIcon";
import { pressOnSpace } from "../keyboard/pressOnSpace";
import { useUIPreferencesStore } from "./useUIPreferencesStore";

type Props = { color?: string; size?: number; style?: ViewStyle };

const toggle = () => {
  const { hideBalances, setHideBalances } = useUIPreferencesStore.getState();
  setHideBalances(!hideBalances);
};

/** Hides or shows balances throughout the app. */
export const BalanceEyeToggle = memo(function BalanceEyeToggle({
  color = AppColors.white,
  size = 20,
  style,
}: Props) {
  const { t } = useTranslation("common");
  const isHidden = useUIPreferencesStore((state) => state.hideBalances);
  return (
    <IconTouch
      role="switch"
      // Screen readers say "Hide balance, on" while balances are hidden, so the name must not change with the state.
      aria-label={t("hideBalance")}
      aria-checked={isHidden}
      onPress={toggle}
      {...pressOnSpace(toggle)}
      style={style}
    >
      <LineIcon name={isHidden ? "eyeOff" : "eye"} size={size} color={color} />
    </IconTouch>
  );
});
