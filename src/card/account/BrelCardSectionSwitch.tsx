import { Pressable, StyleSheet, View } from "react-native";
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

/** In the header of the tab: what the user does with the card service. */
export function BrelCardSectionSwitch({ section, onChange }: Props) {
  const { t } = useTranslation("navigation");
  const { colorScheme } = useColorMode();
  return (
    <View role="tablist" style={[styles.track, { backgroundColor: colorScheme.darkerGray }]}>
      {SEGMENTS.map(({ value, label }) => {
        const isSelected = value === section;
        return (
          <Pressable
            key={value}
            role="tab"
            aria-selected={isSelected}
            onPress={() => onChange(value)}
            style={({ pressed }) => [styles.segment, pressed && styles.pressed]}
          >
            <View style={[styles.fill, isSelected && { backgroundColor: colorScheme.primary }]}>
              <Text
                numberOfLines={1}
                style={[
                  styles.label,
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
  selected: { color: "#FFFFFF", fontFamily: "SpaceGrotesk_600" },
  pressed: { opacity: 0.6 },
});
