/*
 * Draws one account as a row that can be pressed as a whole, with a copy button that works on its
 * own. The pressable area lies behind the content as a sibling, so the content has to let touches
 * through to it, which the styles at the end arrange. Row height is exported separately, because
 * the row fills its parent and the list has to set the size.
 */
import { Pressable, StyleSheet, useWindowDimensions, View } from "react-native";
import { truncateWalletAddress } from "@/base/addresses/addresses";
import { THRESHOLD_WIDTH_DEVICE, TRUNCATE_ADDRESS_END_CHARS } from "@/base/config/constants";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { CopyButton } from "../copy/CopyButton";
import { LineIcon } from "../icons/LineIcon";
import { FittedText } from "../text/FittedText";
import { Text } from "../text/Text";
import { useTextScale } from "../text/useTextScale";

type Props = {
  /**
   * Also starts the label for screen readers, which joins name, kind and note and skips empty
   * ones: "Savings", "" and "New" are read as "Savings, New".
   */
  userName: string;
  /** What kind of account or wallet it is. */
  kind: string;
  /** Shown shortened, with a button that copies all of it. Without an address, `note` is shown instead. */
  address?: string;
  /**
   * Hidden while there is an address, though still part of the spoken label. An empty string shows
   * nothing.
   */
  note?: string;
  /**
   * Swaps the chevron for a check mark in the primary color, and marks the row as current for
   * screen readers.
   */
  isInUse: boolean;
  /**
   * This and the two optional handlers below reach the pressable area through the rest props.
   * Pressing the copy button doesn't trigger them, since it isn't inside that area.
   */
  onPress: () => void;
  onLongPress?: () => void;
  onPressOut?: () => void;
};

/**
 * The height at normal text size, and the minimum. A text scale of 1.5 gives 105, while 0.8 still
 * gives 70.
 */
const ROW_HEIGHT = 70;

/** Leaves room for the row's two lines, however much the user has enlarged all text. */
export const useAccountRowHeight = (): number => ROW_HEIGHT * Math.max(1, useTextScale());

/** An account in a list to choose from. Fills its parent. */
export function AccountRow({ userName, kind, address, note, isInUse, ...presses }: Props) {
  const { colorScheme } = useColorMode();
  return (
    <View style={[styles.row, { borderBottomColor: colorScheme.darkerGray }]}>
      {/* Behind the texts, not around them, since the copy button can't be inside another button. */}
      <Pressable
        role="button"
        aria-label={[userName, kind, note].filter(Boolean).join(", ")}
        aria-current={isInUse}
        {...presses}
        style={({ pressed }) => [
          StyleSheet.absoluteFill,
          pressed && { backgroundColor: colorScheme.darkerGray },
        ]}
      />
      <View style={styles.kind}>
        <LineIcon name="wallet" size={20} color={colorScheme.lightestGray} />
        {kind !== "" && (
          <Text numberOfLines={1} style={[styles.chip, styles.label]}>
            {kind}
          </Text>
        )}
      </View>
      <View style={[styles.divider, { backgroundColor: colorScheme.darkGray }]} />
      <View style={styles.texts}>
        <Text numberOfLines={1} style={[styles.name, { color: colorScheme.lightestGray }]}>
          {userName}
        </Text>
        {address ? (
          <Address address={address} />
        ) : (
          !!note && <Text style={[styles.chip, styles.note]}>{note}</Text>
        )}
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
 * Only the text is shortened. The copy button gets the full address.
 */
function Address({ address }: { address: string }) {
  // Narrow screens keep 11 characters at the start instead of 15. The number kept at the end is
  // the same for both.
  const isNarrow = useWindowDimensions().width < THRESHOLD_WIDTH_DEVICE;
  return (
    <View style={styles.addressLine}>
      <FittedText style={styles.address}>
        {truncateWalletAddress(address, isNarrow ? 11 : 15, TRUNCATE_ADDRESS_END_CHARS)}
      </FittedText>
      <View style={styles.copy}>
        <CopyButton value={address} size={14} />
      </View>
    </View>
  );
}

/**
 * `pointerEvents` decides what a touch reaches. Parts with "none" pass it to the pressable area
 * behind them. "box-none" does the same for a container but leaves its children touchable, so both
 * `texts` and `addressLine` need it: with "none" on either, the copy button would stop responding.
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
  chip: {
    paddingVertical: 2,
    paddingHorizontal: 4,
    borderRadius: 10,
    backgroundColor: AppColors.darkerGray,
    color: AppColors.lightestGray,
    fontFamily: "SpaceGrotesk_500",
    fontSize: 12,
    lineHeight: 16,
    textAlign: "center",
  },
  label: { width: "100%" },
  note: { alignSelf: "flex-start", paddingHorizontal: 8, marginTop: 4, pointerEvents: "none" },
  divider: { width: 1, height: 36, pointerEvents: "none" },
  texts: { flex: 1, pointerEvents: "box-none" },
  name: { fontFamily: "SpaceGrotesk_500", fontSize: 16, lineHeight: 20, pointerEvents: "none" },
  addressLine: { flexDirection: "row", alignItems: "center", pointerEvents: "box-none" },
  address: {
    fontFamily: "IBMPlexMono_500",
    fontSize: 13,
    lineHeight: 20,
    pointerEvents: "none",
  },
  copy: { pointerEvents: "auto" },
});
