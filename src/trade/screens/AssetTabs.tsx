import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { RADIUS } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { TokenIcon } from "@/ui/tokens/TokenIcon";
import type { TradeAsset } from "../tradeAsset";

type Props = {
  assets: readonly TradeAsset[];
  selectedId: string | undefined;
  onSelect: (id: string) => void;
};

/** A single row of tabs of equal width. */
export function AssetTabs({ assets, selectedId, onSelect }: Props) {
  const { colorScheme } = useColorMode();
  return (
    <View role="tablist" style={styles.row}>
      {assets.map(({ id, symbol, kind }) => {
        const isSelected = id === selectedId;
        return (
          <Pressable
            key={id}
            role="tab"
            aria-selected={isSelected}
            aria-label={symbol}
            onPress={() => onSelect(id)}
            style={({ pressed }) => [
              styles.tab,
              { borderColor: isSelected ? colorScheme.primary : colorScheme.darkerGray },
              isSelected && styles.selected,
              pressed && styles.pressed,
            ]}
          >
            <TokenIcon size={22} symbol={symbol} nvtIdentifier={kind === "swap" ? id : undefined} />
            <Text
              numberOfLines={1}
              maxFontSizeMultiplier={1.3}
              style={[
                styles.text,
                isSelected && styles.strong,
                { color: colorScheme.lightestGray },
              ]}
            >
              {symbol}
            </Text>
          </Pressable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: 8 },
  tab: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 6,
    minHeight: 48,
    paddingHorizontal: 6,
    borderWidth: 1,
    borderRadius: RADIUS.control,
  },
  selected: { backgroundColor: AppColors.bgBlueTransparent },
  pressed: { opacity: 0.7 },
  text: { flexShrink: 1, fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20 },
  strong: { fontFamily: "Manrope_Bold" },
});
