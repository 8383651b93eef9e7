import { Pressable, StyleSheet, useWindowDimensions, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";

export type CardSection = "card" | "remit";

type Props = { section: CardSection; onChange: (section: CardSection) => void };

const SEGMENTS = [
  { value: "card", label: "screenTitle.card" },
  { value: "remit", label: "screenTitle.remit" },
] as const;

/** What the header holds beside it: three controls, and the distance from both sides. */
const BESIDE = 167;
/** Up to this width of the window the labels are smaller. */
const NARROW = 360;

/** In the header of the tab: what the user does with the card service. */
export function BrelCardSectionSwitch({ section, onChange }: Props) {
  const { t } = useTranslation("navigation");
  const { colorScheme } = useColorMode();
  const { width } = useWindowDimensions();
  const isNarrow = width < NARROW;
  const track = { maxWidth: width - BESIDE, backgroundColor: colorScheme.darkerGray };
  return (
    <View role="tablist" style={[styles.track, track]}>
      {SEGMENTS.map(({ value, label }) => {
        const isSelected = value === section;
        return (
          <Pressable
            key={value}
            role="tab"
            aria-selected={isSelected}
            onPress={() => onChange(value)}
            style={({ pressed }) => [
              styles.segment,
              isNarrow && styles.narrowSegment,
              pressed && styles.pressed,
            ]}
          >
            <View
              style={[
                styles.fill,
                isNarrow && styles.narrowFill,
                isSelected && { backgroundColor: colorScheme.primary },
              ]}
            >
              <Text
                numberOfLines={1}
                style={[
                  styles.label,
                  isNarrow && styles.narrowLabel,
                  isSelected ? styles.selected : { color: colorScheme.lightestGray },
                ]}
              >
                {t(label)}
              </Text>
            </View>
          </Pressable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  track: { flexDirection: "row", alignSelf: "flex-start", borderRadius: TOUCH_SIZE / 2 },
  segment: { flexShrink: 1, minHeight: TOUCH_SIZE, justifyContent: "center", padding: 4 },
  fill: {
    flex: 1,
    justifyContent: "center",
    paddingHorizontal: 12,
    borderRadius: TOUCH_SIZE / 2,
  },
  label: { fontFamily: "SpaceGrotesk_500", fontSize: 14, lineHeight: 20 },
  narrowSegment: { paddingHorizontal: 2 },
  narrowFill: { paddingHorizontal: 5 },
  narrowLabel: { fontSize: 12 },
  selected: { color: "#FFFFFF", fontFamily: "SpaceGrotesk_600" },
  pressed: { opacity: 0.6 },
});
