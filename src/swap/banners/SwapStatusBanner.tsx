import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS } from "@/ui/measures/measures";
import { SpokenText } from "@/ui/text/SpokenText";
import { Text } from "@/ui/text/Text";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import type { SwapBannerPair } from "./bannerPair";

type Props = SwapBannerPair & {
  nvtIdentifier: string | undefined;
  statusText: string;
  isCompleted?: boolean;
  onPress: () => void;
  onDismiss: () => void;
};

const COLORS = {
  dark: {
    background: AppColors.bgContent,
    pair: AppColors.white,
    status: AppColors.contentSecondary,
    done: AppColors.successText,
  },
  light: {
    background: AppColorsLight.bgPrimary,
    pair: AppColorsLight.lightestGray,
    status: AppColorsLight.text,
    done: AppColorsLight.successText,
  },
};

const ICON_SIZE = 30;

/** The banner for one swap on a home screen. */
export function SwapStatusBanner({
  nvtSymbol,
  nvtIdentifier,
  evmSymbol,
  evmChain,
  isSell,
  statusText,
  isCompleted = false,
  onPress,
  onDismiss,
}: Props) {
  const { t } = useTranslation("otherAssets");
  const colors = COLORS[useColorMode().colorMode === "light" ? "light" : "dark"];
  const tokenIcon = (
    <TokenIcon
      key="token"
      size={ICON_SIZE}
      symbol={nvtSymbol}
      nvtIdentifier={nvtIdentifier}
      badgeBorderColor={colors.background}
    />
  );
  const counterAssetIcon = (
    <TokenIcon
      key="counter"
      size={ICON_SIZE}
      symbol={evmSymbol}
      chain={evmChain}
      showChainBadge
      badgeBorderColor={colors.background}
    />
  );
  const symbols = isSell ? [nvtSymbol, evmSymbol] : [evmSymbol, nvtSymbol];
  // Until the order has loaded, only one of the symbols may be known.
  const pair = symbols.filter((symbol) => symbol !== "").join(" → ");
  return (
    <View style={[styles.strip, { backgroundColor: colors.background }]}>
      <Pressable
        role="button"
        onPress={onPress}
        style={({ pressed }) => [styles.body, pressed && styles.pressed]}
      >
        <SpokenText>{t("swap.resumeAction")}</SpokenText>
        <View style={styles.icons}>
          <View style={styles.trailing}>{isSell ? counterAssetIcon : tokenIcon}</View>
          <View style={styles.leading}>{isSell ? tokenIcon : counterAssetIcon}</View>
        </View>
        <View style={styles.texts}>
          <Text variant="body" numberOfLines={1} style={[styles.pair, { color: colors.pair }]}>
            {pair}
          </Text>
          <View style={styles.status}>
            <View
              style={[
                styles.dot,
                { backgroundColor: isCompleted ? colors.done : AppColors.primary },
              ]}
            />
            <Text
              variant="body"
              numberOfLines={1}
              style={[styles.statusText, { color: colors.status }]}
            >
              {statusText}
            </Text>
          </View>
        </View>
      </Pressable>
      <IconTouch aria-label={`${t("swap.dismissAction")}: ${pair}`} onPress={onDismiss}>
        <LineIcon name="close" size={16} color={colors.status} />
      </IconTouch>
    </View>
  );
}

const styles = StyleSheet.create({
  strip: {
    flexDirection: "row",
    alignItems: "center",
    paddingRight: 4,
    borderRadius: RADIUS.control,
  },
  body: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 60,
    paddingVertical: 10,
    paddingLeft: 14,
  },
  pressed: { opacity: 0.7 },
  icons: { width: ICON_SIZE + 18, height: ICON_SIZE },
  leading: { position: "absolute", left: 0 },
  trailing: { position: "absolute", left: 18 },
  texts: { flex: 1, gap: 2 },
  pair: { fontFamily: "Manrope_600", fontSize: 14, lineHeight: 20 },
  status: { flexDirection: "row", alignItems: "center", gap: 6 },
  dot: { width: 6, height: 6, borderRadius: 3 },
  statusText: { flexShrink: 1, fontSize: 12, lineHeight: 18 },
});
