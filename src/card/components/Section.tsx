import type { ReactNode, Ref } from "react";
import { StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { Text } from "@/ui/text/Text";

type Props = {
  title?: string;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
  ref?: Ref<View>;
};

export function Section({ title, children, style, ref }: Props) {
  const { colorScheme } = useColorMode();
  return (
    <View
      ref={ref}
      style={[
        styles.section,
        { backgroundColor: colorScheme.darkestGray, borderColor: colorScheme.borderSubtle },
        style,
      ]}
    >
      {title && (
        <Text role="heading" style={[styles.title, { color: colorScheme.lightestGray }]}>
          {title}
        </Text>
      )}
      {children}
    </View>
  );
}

/** A line of small print that explains a field or a button. */
export const Hint = ({ children }: { children: ReactNode }) => (
  <Text variant="caption" style={styles.hint}>
    {children}
  </Text>
);

const styles = StyleSheet.create({
  section: { gap: 12, padding: 16, borderWidth: 1, borderRadius: 14 },
  title: { fontFamily: "SpaceGrotesk_600", fontSize: 18, lineHeight: 24 },
  hint: { lineHeight: 18 },
});
