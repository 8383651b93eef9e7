/*
 * Draws one account as a row with its kind, name, shortened address, copy button and a mark if
 * it's in use. A single pressable fills the row behind all of this and takes the touches that the
 * parts above let through. A tap calls `onPress`, while a long press and the end of the press call
 * the two functions that `DragList` hands to its rows.
 */
import { Pressable, StyleSheet, useWindowDimensions, View } from "react-native";
import {
  isDAZFullPrivacyAddress,
  isDAZPseudonymAddress,
  isDAZPseudonymCTAddress,
  isLegacyAddress,
  truncateWalletAddress,
} from "@/app/base/addresses/addresses";
import { THRESHOLD_WIDTH_DEVICE, TRUNCATE_ADDRESS_END_CHARS } from "@/app/base/config/constants";
import { useColorMode } from "@/app/base/settings/useColorMode";
import { AppColors } from "@/app/base/theme/palette";
import { CopyButton } from "@/ui/kit/copy/CopyButton";
import { LineIcon } from "@/ui/kit/icons/LineIcon";
import { Text } from "@/ui/kit/text/Text";
import { headerTint } from "../header/headerStyle";

type Props = {
  userName: string;
  /** The short address. */
  address: string;
  isInUse: boolean;
  onPress: () => void;
  drag: () => void;
  /**
   * Runs at the end of each press, plain taps included, so it must do nothing when no drag has
   * begun.
   */
  drop: () => void;
};

/**
 * The first match wins, and both pseudonym forms share a label. An address that no check accepts
 * gets no label, neither on the screen nor in the name for screen readers.
 */
function kindOf(address: string): string {
  if (isLegacyAddress(address)) return "Legacy";
  if (isDAZFullPrivacyAddress(address)) return "Shielded";
  return isDAZPseudonymAddress(address) || isDAZPseudonymCTAddress(address) ? "KELV/Tovi" : "";
}

/**
 * The row sets no height itself but fills its container. The list has to use this same number,
 * because it works out the target place from it.
 */
export const ROW_HEIGHT = 70;

export function SelectAccountItem({ userName, address, isInUse, onPress, drag, drop }: Props) {
  const { colorMode, colorScheme } = useColorMode();
  // Narrow windows get 11 instead of 15 as the length of the address's start. The copy button is
  // unaffected and gets the whole address.
  const isNarrow = useWindowDimensions().width < THRESHOLD_WIDTH_DEVICE;
  const kind = kindOf(address);
  return (
    <View style={[styles.row, { borderBottomColor: colorScheme.darkerGray }]}>
      {/* Behind the texts, so that the copy button stands beside it and not in it. */}
      <Pressable
        role="button"
        aria-label={[userName, kind].filter(Boolean).join(", ")}
        aria-current={isInUse}
        onPress={onPress}
        onLongPress={drag}
        onPressOut={drop}
        style={({ pressed }) => [
          StyleSheet.absoluteFill,
          pressed && { backgroundColor: colorScheme.darkerGray },
        ]}
      />
      <View style={styles.kind}>
        <LineIcon name="wallet" size={20} color={headerTint[colorMode]} />
        {kind !== "" && <Text style={styles.label}>{kind}</Text>}
      </View>
      <View style={[styles.divider, { backgroundColor: colorScheme.darkGray }]} />
      <View style={styles.texts}>
        <Text numberOfLines={1} style={[styles.name, { color: colorScheme.lightestGray }]}>
          {userName}
        </Text>
        <View style={styles.addressLine}>
          <Text numberOfLines={1} style={styles.address}>
            {truncateWalletAddress(address, isNarrow ? 11 : 15, TRUNCATE_ADDRESS_END_CHARS)}
          </Text>
          <View style={styles.copy}>
            <CopyButton value={address} size={14} />
          </View>
        </View>
      </View>
      <LineIcon
        name={isInUse ? "check" : "chevronRight"}
        size={20}
        color={isInUse ? colorScheme.primary : colorScheme.text}
      />
    </View>
  );
}

/**
 * "none" lets a touch fall through to the pressable behind, and "box-none" does so for a container
 * but not for its children. With "none" on `texts` or `addressLine`, the copy button could no
 * longer be pressed.
 */
const styles = StyleSheet.create({
  row: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    paddingHorizontal: 16,
    borderBottomWidth: 1,
  },
  kind: { width: 86, alignItems: "center", gap: 4, pointerEvents: "none" },
  label: {
    width: "100%",
    paddingVertical: 2,
    borderRadius: 10,
    backgroundColor: AppColors.darkerGray,
    color: AppColors.lightestGray,
    fontFamily: "SpaceGrotesk_500",
    fontSize: 12,
    lineHeight: 16,
    textAlign: "center",
  },
  divider: { width: 1, height: 36, pointerEvents: "none" },
  texts: { flex: 1, pointerEvents: "box-none" },
  name: { fontFamily: "SpaceGrotesk_500", fontSize: 16, lineHeight: 20, pointerEvents: "none" },
  addressLine: { flexDirection: "row", alignItems: "center", pointerEvents: "box-none" },
  address: {
    flexShrink: 1,
    fontFamily: "IBMPlexMono_500",
    fontSize: 13,
    lineHeight: 20,
    pointerEvents: "none",
  },
  copy: { pointerEvents: "auto" },
});
