import { StyleSheet, View, type ViewStyle } from "react-native";
import { getAppVersion } from "@/base/config/appVersion";
import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { Text } from "@/ui/text/Text";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";

type BadgeProps = {
  label: string;
  style: ViewStyle & { height: number };
  text: { color: string; letterSpacing: number };
};

/** A chip at the edge of the screen, with a label that reads from bottom to top. */
const Badge = ({ label, style, text }: BadgeProps) => (
  <View style={[styles.badge, style]}>
    <Text allowFontScaling={false} style={[styles.label, { width: style.height }, text]}>
      {label}
    </Text>
  </View>
);

/** Badges that are always visible while the wallet uses the testnet or the preview configuration. */
export function NetworkEdgeBadges() {
  const isTestNet = useCurrentAccountNetworkMode().includes(DEFAULT_NETWORK_MODE.TEST_NET_2);
  const isPreview = useAppSettingsStore((state) => state.usePreviewData);
  const isDark = useColorMode().colorMode === "dark";
  if (!isTestNet && !isPreview) return null;

  const backgroundColor = isDark ? AppColors.darkerGray : AppColorsLight.darkGray;
  const color = isDark ? AppColors.contentSecondary : AppColorsLight.text;
  return (
    <View style={styles.edge}>
      {isPreview && (
        <Badge
          label="PREVIEW"
          style={styles.preview}
          text={{ color: AppColors.white, letterSpacing: 1.5 }}
        />
      )}
      {isTestNet &&
        ["TESTNET2", `v${getAppVersion()}`].map((label) => (
          <Badge
            key={label}
            label={label}
            style={{ ...styles.muted, backgroundColor }}
            text={{ color, letterSpacing: 1 }}
          />
        ))}
    </View>
  );
}

const styles = StyleSheet.create({
  edge: {
    position: "absolute",
    left: 0,
    top: 0,
    bottom: 0,
    justifyContent: "center",
    gap: 8,
    zIndex: 1000,
    pointerEvents: "none",
  },
  badge: { alignItems: "center", justifyContent: "center" },
  preview: {
    width: 16,
    height: 80,
    borderTopRightRadius: 8,
    borderBottomRightRadius: 8,
    backgroundColor: AppColors.badgePurple,
  },
  muted: { width: 14, height: 68, borderTopRightRadius: 6, borderBottomRightRadius: 6 },
  label: {
    fontFamily: "SpaceGrotesk_600",
    fontSize: 10,
    textAlign: "center",
    transform: [{ rotate: "-90deg" }],
  },
});
