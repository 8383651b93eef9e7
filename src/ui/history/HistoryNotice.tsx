/*
 * Lays out a centered column: a picture, a title with a hint, then optional controls. It keeps no
 * state and takes finished strings, not translation keys, so callers translate the texts and wire
 * up the actions themselves.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { Text } from "../text/Text";

type Props = { picture: ReactNode; title: string; hint: string; children?: ReactNode };

/**
 * Explains why there's nothing to show, such as an empty history. Whatever the user can do about it goes into
 * `children`.
 */
export function HistoryNotice({ picture, title, hint, children }: Props) {
  const { colorScheme } = useColorMode();
  return (
    <View style={styles.notice}>
      {picture}
      <View style={styles.texts}>
        <Text role="heading" style={[styles.title, { color: colorScheme.lightestGray }]}>
          {title}
        </Text>
        <Text variant="body" style={styles.hint}>
          {hint}
        </Text>
      </View>
      {children}
    </View>
  );
}

/**
 * The limit of 340 keeps the lines of text short in a wide window. It doesn't apply to the picture
 * or the children.
 */
const styles = StyleSheet.create({
  notice: { alignItems: "center", gap: 16, paddingVertical: 24, paddingHorizontal: 32 },
  texts: { alignItems: "center", gap: 8, maxWidth: 340 },
  title: { fontFamily: "SpaceGrotesk_600", fontSize: 16, lineHeight: 22, textAlign: "center" },
  hint: { textAlign: "center" },
});
