/*
 * Shows the name of the current account's network in a small pill that opens the network sheet
 * when pressed. The sheet isn't rendered here: the chip opens it by its modal name, so a screen
 * with this chip also has to mount `NetworkSettingModal`, as `Settings` does.
 */
import { Pressable, StyleSheet, View } from "react-native";
import { getTextNetworkMode } from "@/base/config/networkModes";
import { useColorMode } from "@/base/settings/useColorMode";
import { LineIcon } from "@/ui/icons/LineIcon";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { MODAL_NAMES } from "@/ui/modals/modalNames";
import { useModal } from "@/ui/modals/useModal";
import { Text } from "@/ui/text/Text";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";

/** Shows the current network, and opens the list for choosing another one. */
export function NetworkChip() {
  const { colorScheme } = useColorMode();
  const { open } = useModal(MODAL_NAMES.NETWORK_SETTINGS);
  const name = getTextNetworkMode(useCurrentAccountNetworkMode());
  // A color scheme may lack `brandLight` or `primaryGhost`; the second color is the fallback.
  const color = colorScheme.brandLight ?? colorScheme.lightBlue;
  const backgroundColor = colorScheme.primaryGhost ?? colorScheme.primaryMuted;
  return (
    <Pressable
      role="button"
      aria-label={name}
      onPress={open}
      style={({ pressed }) => [styles.touch, pressed && styles.pressed]}
    >
      <View style={[styles.chip, { backgroundColor }]}>
        <LineIcon name="globe" size={13} color={color} />
        <Text numberOfLines={1} style={[styles.name, { color }]}>
          {name}
        </Text>
        <LineIcon name="chevronDown" size={11} color={color} />
      </View>
    </Pressable>
  );
}

/**
 * The pressable has the minimum touch height, while the visible pill stays 34 high. The pressable
 * and the name can both shrink, so a long name is cut off instead of widening the row.
 */
const styles = StyleSheet.create({
  touch: { flexShrink: 1, minHeight: TOUCH_SIZE, justifyContent: "center" },
  pressed: { opacity: 0.62 },
  chip: {
    flexDirection: "row",
    alignItems: "center",
    gap: 6,
    height: 34,
    paddingHorizontal: 12,
    borderRadius: 16,
  },
  name: { flexShrink: 1, fontFamily: "Manrope_600", fontSize: 13, lineHeight: 18 },
});
