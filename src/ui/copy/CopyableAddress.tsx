import type { ReactNode } from "react";
import { Pressable, StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { TOUCH_SIZE } from "../measures/measures";
import { CopyComponent } from "./CopyComponent";
import { useCopied } from "./useCopied";

type Props = {
  /** The full address. `children` usually show a shortened form. */
  value: string;
  size?: number;
  color?: string;
  gap?: number;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
};

/** An address that can be copied by pressing anywhere on it. */
export function CopyableAddress({ value, size = 16, color, gap = 8, style, children }: Props) {
  const { t } = useTranslation("common");
  const { isCopied, copy } = useCopied(value);
  return (
    <Pressable
      role="button"
      accessibilityLiveRegion="polite"
      onPress={copy}
      style={({ pressed }) => [styles.row, { gap }, style, pressed && styles.pressed]}
    >
      {/* The button gets its name from its contents: the text shown, then "Copy" or "Copied!". */}
      {children}
      <View role="img" aria-label={t(isCopied ? "copied" : "copy")}>
        <CopyComponent size={size} color={color} isCopied={isCopied} />
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", minHeight: TOUCH_SIZE },
  pressed: { opacity: 0.7 },
});
