import { Pressable, StyleSheet, View } from "react-native";
import { clipboardCopySensitive } from "@/base/clipboard/clipboard";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { useCopied } from "@/ui/copy/useCopied";
import { LineIcon } from "@/ui/icons/LineIcon";
import { RADIUS } from "@/ui/measures/measures";
import { SpokenText } from "@/ui/text/SpokenText";
import { Text } from "@/ui/text/Text";
import { miningColors } from "./miningColors";

type Props = {
  label: string;
  value: string;
  /** What is copied, if `value` is shortened. */
  whole?: string;
  highlight?: boolean;
  /** Cleared from the clipboard after a while. */
  sensitive?: boolean;
};

const SHOWN_MS = 1500;

/** A value for a miner's own settings. Pressing the row copies it. */
export function SetupParamRow({ label, value, whole = value, highlight, sensitive }: Props) {
  const { t } = useTranslation("mining");
  const { colorMode, colorScheme } = useColorMode();
  const { surface, line, accent } = miningColors[colorMode];
  const write = sensitive ? clipboardCopySensitive : undefined;
  const { isCopied, copy } = useCopied(whole, sensitive, { write, shownMs: SHOWN_MS });
  return (
    <Pressable
      role="button"
      accessibilityLiveRegion="polite"
      onPress={copy}
      style={({ pressed }) => [
        styles.row,
        { backgroundColor: surface, borderColor: line },
        pressed && styles.pressed,
      ]}
    >
      <View style={styles.texts}>
        <Text style={styles.label}>{label}</Text>
        <Text
          selectable
          numberOfLines={2}
          style={[
            styles.value,
            { color: highlight ? accent : colorScheme.lightestGray },
            highlight && styles.highlight,
          ]}
        >
          {value}
        </Text>
      </View>
      <SpokenText>{t(isCopied ? "setup.copied" : "setup.copy")}</SpokenText>
      <LineIcon
        name={isCopied ? "check" : "copy"}
        size={18}
        color={isCopied ? accent : colorScheme.lightestGray}
      />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: 60,
    paddingVertical: 10,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderRadius: RADIUS.card,
  },
  pressed: { opacity: 0.7 },
  texts: { flex: 1, gap: 2 },
  label: {
    fontFamily: "Manrope_600",
    fontSize: 11,
    lineHeight: 16,
    letterSpacing: 0.4,
    textTransform: "uppercase",
  },
  value: {
    fontFamily: "IBMPlexMono_500",
    fontSize: 14,
    lineHeight: 20,
    overflowWrap: "anywhere",
  } as object,
  highlight: { fontFamily: "IBMPlexMono_600" },
});
