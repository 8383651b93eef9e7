import type { ReactNode, Ref } from "react";
import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { fieldStyle } from "@/ui/fields/formStyle";
import { Text } from "@/ui/text/Text";
import { useErrorColor } from "@/ui/text/useErrorColor";

type Props = {
  label: string;
  /** Shows the label in red, and announces it unless there's a `problem`. */
  isWrong?: boolean;
  /** Whenever this changes, a red label is announced again. */
  attempts?: number;
  /** Next to the label. */
  accessory?: ReactNode;
  /** Why the input isn't valid. Shown below the field. */
  problem?: string;
  children: ReactNode;
  ref?: Ref<View>;
};

/** A form field with its label. */
export function FormRow({
  label,
  isWrong = false,
  attempts = 0,
  accessory,
  problem,
  children,
  ref,
}: Props) {
  const { colorScheme } = useColorMode();
  const red = useErrorColor();
  const isAlert = isWrong && !problem;
  return (
    <View ref={ref}>
      <View style={styles.caption}>
        <Text
          // Screen readers only announce an alert that's new on the page, not one that got its role later.
          key={isAlert ? `alert ${attempts}` : "label"}
          role={isAlert ? "alert" : undefined}
          style={[fieldStyle.label, { color: isWrong ? red : colorScheme.lightestGray }]}
        >
          {label}
        </Text>
        {accessory}
      </View>
      {children}
      {problem && <FieldMessage>{problem}</FieldMessage>}
    </View>
  );
}

const styles = StyleSheet.create({
  caption: { flexDirection: "row", alignItems: "center", gap: 8, marginBottom: 8 },
});
