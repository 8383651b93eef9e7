/*
 * Builds the top bar of the mining tab in two forms: the full header with logout, profile switcher
 * and settings, and a bar with logout alone. Both share the logout button and the top padding.
 * Switching and settings are left to the caller's callbacks, while logging out is handled here,
 * after a confirmation.
 */
import { Pressable, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { LineIcon } from "@/ui/icons/LineIcon";
import { PAGE_COLUMN, TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { useMiningLogout } from "../pool/miningQueries";

/** The tab has no navigation header, so its pages need this much space at the top. */
export const useMiningHeaderTopPad = (extra = 8): number =>
  Math.max(useSafeAreaInsets().top, 20) + extra;

function LogoutButton() {
  const { t } = useTranslation("mining");
  const { colorScheme } = useColorMode();
  const confirm = useConfirm();
  const logout = useMiningLogout();
  // The dialog's answer is awaited first, and declining it leaves the session untouched.
  const handleLogout = async () => {
    const isSure = await confirm({
      title: t("dashboard.logoutConfirmTitle"),
      message: t("dashboard.logoutConfirmBody"),
      cancelText: t("dashboard.logoutCancel"),
      confirmText: t("dashboard.logoutConfirm"),
      destructive: true,
    });
    if (isSure) await logout();
  };
  return (
    <IconTouch aria-label={t("dashboard.logoutConfirm")} onPress={handleLogout}>
      <LineIcon name="power" size={22} color={colorScheme.lightestGray} />
    </IconTouch>
  );
}

/** Shown at the top of the tab while there's no profile. */
export function LogoutBar() {
  // An inset of 47 gives 47 + 8 = 55. On a screen without an inset, the minimum of 20 applies and
  // gives 28.
  const paddingTop = useMiningHeaderTopPad();
  return (
    <View style={[styles.bar, styles.atEnd, { paddingTop }]}>
      <LogoutButton />
    </View>
  );
}

type Props = { tag: string; onOpenSwitcher: () => void; onOpenSettings: () => void };

/**
 * The tag is the current profile's name in the middle of the bar. Its accessible label adds the
 * switch action, since the name alone wouldn't say what a press does.
 */
export function MiningHeader({ tag, onOpenSwitcher, onOpenSettings }: Props) {
  const { t } = useTranslation("mining");
  const { colorScheme } = useColorMode();
  const color = colorScheme.lightestGray;
  const paddingTop = useMiningHeaderTopPad();
  return (
    <View style={[styles.bar, { paddingTop }]}>
      <LogoutButton />
      <Pressable
        role="button"
        aria-label={`${tag}, ${t("dashboard.switchProfile")}`}
        onPress={onOpenSwitcher}
        style={({ pressed }) => [styles.tag, pressed && styles.pressed]}
      >
        <Text numberOfLines={1} style={[styles.name, { color }]}>
          {tag}
        </Text>
        <LineIcon name="chevronDown" size={16} color={color} />
      </Pressable>
      <IconTouch aria-label={t("profile.editTitle")} onPress={onOpenSettings}>
        <LineIcon name="account" size={22} color={color} />
      </IconTouch>
    </View>
  );
}

/**
 * A lone item in a "space-between" row sits at the start, so atEnd has to follow bar in the style
 * array to move the logout button to the other side. The tag and its name can both shrink, which
 * lets a long name be cut to one line instead of pushing the icons out.
 */
const styles = StyleSheet.create({
  bar: {
    ...PAGE_COLUMN,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: 8,
    paddingHorizontal: 8,
    paddingBottom: 8,
  },
  atEnd: { justifyContent: "flex-end" },
  tag: {
    flexShrink: 1,
    flexDirection: "row",
    alignItems: "center",
    gap: 6,
    minHeight: TOUCH_SIZE,
    paddingHorizontal: 12,
  },
  name: {
    flexShrink: 1,
    fontFamily: "SpaceGrotesk_600",
    fontSize: 16,
    lineHeight: 22,
    textTransform: "uppercase",
  },
  pressed: { opacity: 0.6 },
});
