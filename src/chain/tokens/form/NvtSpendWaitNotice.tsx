import { StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import type { DecimalInput } from "@/base/amounts/decimal";
import { amountFormatted } from "@/base/amounts/formatNumber";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { maskValue } from "@/ui/preferences/maskValue";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { RichText } from "@/ui/text/RichText";
import type { SpendWaitItem } from "../spendWait";
import { nvtAmountInputDecimals, tokenAmount } from "../tokenAmount";
import { useNvtSpendWait } from "../useNvtSpendWait";

type Props = {
  /** A token as the node reports it, or KELV in the same format. */
  nvt: SpendWaitItem | undefined;
  /** Set if the fee is paid from the same balance. */
  feeSubUnit?: DecimalInput;
  /** Formats an amount in coins or tokens, not in sub-units. */
  formatAmount?: (amount: string) => string;
  /** Hides the amount if the user hides their balances. */
  maskBalance?: boolean;
  style?: StyleProp<ViewStyle>;
};

/**
 * Tells users how much they can spend now, and how long until they can spend the full balance. Hidden if there's
 * nothing to wait for.
 */
export function NvtSpendWaitNotice({
  nvt,
  feeSubUnit,
  formatAmount,
  maskBalance = false,
  style,
}: Props) {
  const { t } = useTranslation("wallet");
  const { colorMode, colorScheme } = useColorMode();
  const hideBalances = useUIPreferencesStore((state) => state.hideBalances);
  const wait = useNvtSpendWait(nvt, feeSubUnit);
  if (!nvt || !wait) return null;

  const spendable = tokenAmount(nvt.txMaxSpendable, nvt.unitScale).toFixed();
  const amount =
    formatAmount?.(spendable) ??
    amountFormatted(spendable, nvtAmountInputDecimals(nvt.unitScale), "floor");
  const color = colorMode === "dark" ? AppColors.white : AppColors.background;
  return (
    <View
      testID="nvt-spend-wait-notice"
      style={[styles.box, { borderColor: colorScheme.primary }, style]}
    >
      <LineIcon name="clock" size={16} color={colorScheme.primary} />
      <RichText
        text={t("nvt.spendWait", {
          amount: maskValue(amount, maskBalance && hideBalances),
          symbol: nvt.symbol,
          minutes: wait.minutes ?? "-",
        })}
        highlight={styles.amount}
        style={[styles.text, { color }]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  box: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    paddingVertical: 10,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 10,
    backgroundColor: AppColors.bgBlueTransparent,
  },
  text: { flex: 1, fontFamily: "Manrope_500", fontSize: 13, lineHeight: 20 },
  amount: { fontFamily: "Manrope_Bold", fontSize: 16 },
});
