import { Pressable, StyleSheet, View } from "react-native";
import { getMaxUtxoPerTransaction } from "@/base/addresses/addresses";
import type { DecimalInput } from "@/base/amounts/decimal";
import { formatKelv } from "@/base/amounts/kelv";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { systemAlert } from "@/platform/systemAlert";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS, TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import type { DAZAccount } from "@/user/accounts/account";
import { useCurrentAccount } from "@/user/accounts/useUserStore";

type Props = {
  /** Defaults to the current account's name. */
  displayName?: string;
  balanceLabel?: string;
  /** With its unit. */
  formattedBalance?: string;
  /** In KELV sub-units; shown if there's no `formattedBalance`. */
  maxAmount?: DecimalInput;
  /** Whether tapping the label explains why one payment can't spend the whole balance. */
  showBalanceInfo?: boolean;
  /** The maximum number of inputs per transaction. Defaults to the account's limit. */
  utxoLimit?: number;
};

/** The top of a send form: where the money comes from, and how much there is. */
export function SendFormOverviewSection({
  displayName,
  balanceLabel,
  formattedBalance,
  maxAmount,
  showBalanceInfo = true,
  utxoLimit,
}: Props) {
  const { t } = useTranslation("wallet");
  const { colorMode, colorScheme } = useColorMode();
  const account = useCurrentAccount();
  const label = balanceLabel ?? t("send.spendAble");
  const faint = { color: colorMode === "dark" ? AppColors.contentTertiary : AppColorsLight.text };
  const strong = { color: colorScheme.lightestGray };

  const explain = () => {
    const limit = utxoLimit ?? getMaxUtxoPerTransaction(account as DAZAccount | undefined);
    const message = `${t("send.ThisIsTheMax")}\n\n${t("spendableBalance.unconfirmedNotice", { limit })}`;
    systemAlert.show({ title: label, message });
  };
  return (
    <View style={[styles.card, colorMode === "dark" && styles.darkCard]}>
      <View style={styles.icon}>
        <LineIcon name="wallet" size={20} color={colorScheme.primary} />
      </View>
      <View style={styles.sides}>
        <View style={styles.from}>
          <Text style={[styles.caption, styles.capitals, faint]}>{t("send.sendFrom")}</Text>
          <Text numberOfLines={1} style={[styles.name, strong]}>
            {displayName ?? account?.name ?? "-"}
          </Text>
        </View>
        <View style={styles.balance}>
          {showBalanceInfo ? (
            <Pressable
              role="button"
              aria-label={label}
              onPress={explain}
              style={({ pressed }) => [styles.info, pressed && styles.pressed]}
            >
              <Text style={[styles.caption, faint]}>{label}</Text>
              <LineIcon name="help" size={14} color={faint.color} />
            </Pressable>
          ) : (
            <Text style={[styles.caption, faint]}>{label}</Text>
          )}
          <Text numberOfLines={2} style={[styles.name, styles.amount, strong]}>
            {formattedBalance ?? `${formatKelv(maxAmount)} KELV`}
          </Text>
        </View>
      </View>
    </View>
  );
}

const CAPTION_HEIGHT = 16;

const styles = StyleSheet.create({
  card: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    paddingHorizontal: 16,
    paddingVertical: 14,
    borderWidth: 1,
    borderRadius: RADIUS.card,
    borderColor: "rgba(20, 108, 255, 0.3)",
    backgroundColor: "rgba(20, 108, 255, 0.06)",
  },
  darkCard: { backgroundColor: AppColors.primaryGhost },
  icon: {
    width: 36,
    height: 36,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 10,
    backgroundColor: AppColors.bgBlueTransparent,
  },
  // If the name and the balance don't fit on one line, the balance goes below.
  sides: { flex: 1, flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: 12 },
  from: { flexShrink: 1, maxWidth: "100%" },
  balance: { flexShrink: 1, maxWidth: "100%", alignItems: "flex-end", marginLeft: "auto" },
  caption: { fontFamily: "Manrope_500", fontSize: 12, lineHeight: CAPTION_HEIGHT },
  capitals: { fontSize: 11, letterSpacing: 0.4, textTransform: "uppercase" },
  name: { marginTop: 2, fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  // Token issuers choose the symbol, and it can be long.
  amount: { maxWidth: "100%", textAlign: "right" },
  // Tall enough to tap, but takes up only the height of its text.
  info: {
    flexDirection: "row",
    alignItems: "center",
    gap: 4,
    minHeight: TOUCH_SIZE,
    marginVertical: (CAPTION_HEIGHT - TOUCH_SIZE) / 2,
  },
  pressed: { opacity: 0.6 },
});
