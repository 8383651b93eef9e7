import { Children, Fragment, type ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/app/base/settings/useColorMode";
import { RADIUS } from "@/ui/kit/measures/measures";

/** Rows of settings in one frame, with lines between them. */
export function SettingsCard({ children }: { children: ReactNode }) {
  const { colorScheme } = useColorMode();
  return (
    <View
      style={[
        styles.card,
        { backgroundColor: colorScheme.darkestGray, borderColor: colorScheme.modalDivider },
      ]}
    >
      {Children.toArray(children).map((row, at) => (
        <Fragment key={at}>
          {at > 0 && <View style={[styles.line, { backgroundColor: colorScheme.modalDivider }]} />}
          {row}
        </Fragment>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: RADIUS.card, overflow: "hidden" },
  line: { height: StyleSheet.hairlineWidth },
});
