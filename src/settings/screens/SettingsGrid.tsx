/*
 * Lays out titled sections of icon tiles in one to four equal columns. A section measures its own
 * width, derives the number of columns from that and the user's text scale, and wraps each child
 * in a cell with the matching percentage width. The tiles know nothing about the columns.
 */
import { Children, useState, type ReactNode } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { RADIUS } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { useTextScale } from "@/ui/text/useTextScale";

/** Tiles are wide enough to fit a word of this width without breaking it. */
const MAX_WORD_WIDTH = 70;
/**
 * A tile's padding on each side. The column calculation and the tile's style both use it, so the
 * space reserved for a word matches the space it gets.
 */
const TILE_SIDE = 2;

type SectionProps = { title: string; divided: boolean; children: ReactNode };

export function SettingsGridSection({ title, divided, children }: SectionProps) {
  const { colorScheme } = useColorMode();
  const [width, setWidth] = useState(0);
  const tileWidth = MAX_WORD_WIDTH * useTextScale() + 2 * TILE_SIDE;
  // Before the first layout, the width is 0 and four columns are assumed. At a text scale of 1, a
  // tile needs 70 + 2 * 2 = 74, so a width of 340 fits 4 columns. At 1.5, it needs 109, and 3
  // columns fit. A section narrower than one tile still gets one column.
  const columns = width ? Math.max(1, Math.min(4, Math.floor(width / tileWidth))) : 4;
  return (
    <View style={[divided && styles.divided, { borderTopColor: colorScheme.modalDivider }]}>
      <Text role="heading" variant="caption" style={styles.title}>
        {title}
      </Text>
      <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)} style={styles.tiles}>
        {Children.map(children, (tile) => (
          <View style={{ width: `${100 / columns}%` }}>{tile}</View>
        ))}
      </View>
    </View>
  );
}

type TileProps = {
  icon: LineIconName;
  label: string;
  onPress: () => void;
  disabled?: boolean;
};

export function SettingsGridTile({ icon, label, onPress, disabled = false }: TileProps) {
  const { colorMode, colorScheme } = useColorMode();
  const color = colorMode === "dark" ? AppColors.white : AppColorsLight.lightestGray;
  // `onPress` is wrapped so that the handler isn't given the press event as an argument.
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={() => onPress()}
      style={({ pressed }) => [
        styles.tile,
        disabled && styles.disabled,
        pressed && { backgroundColor: colorScheme.darkerGray },
      ]}
    >
      {({ pressed }) => (
        <>
          <View style={pressed && styles.pressedIcon}>
            <LineIcon name={icon} size={26} color={color} strokeWidth={1.6} />
          </View>
          <Text numberOfLines={2} style={[styles.label, { color }]}>
            {label}
          </Text>
        </>
      )}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  divided: { paddingTop: 16, borderTopWidth: StyleSheet.hairlineWidth },
  title: { marginBottom: 4 },
  tiles: { flexDirection: "row", flexWrap: "wrap" },
  tile: {
    minHeight: 72,
    alignItems: "center",
    gap: 8,
    paddingVertical: 12,
    paddingHorizontal: TILE_SIDE,
    borderRadius: RADIUS.card,
  },
  disabled: { opacity: 0.4 },
  pressedIcon: { transform: [{ scale: 0.9 }] },
  label: { fontFamily: "Manrope_500", fontSize: 12, lineHeight: 15, textAlign: "center" },
});
