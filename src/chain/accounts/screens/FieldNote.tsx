import { StyleSheet } from "react-native";
import type { TextKey } from "@/i18n/keys";
import { useTranslation } from "@/i18n/useTranslation";
import { Text } from "@/ui/text/Text";
import { useErrorColor } from "@/ui/text/useErrorColor";

type Props = { problem: TextKey | undefined; children?: string };

/** The text below a field: its error if there is one, otherwise a hint. */
export function FieldNote({ problem, children }: Props) {
  const { t } = useTranslation();
  const red = useErrorColor();
  if (!problem && !children) return null;
  return (
    <Text role={problem ? "alert" : undefined} style={[styles.note, problem && { color: red }]}>
      {problem ? t(problem) : children}
    </Text>
  );
}

const styles = StyleSheet.create({
  note: { fontFamily: "Manrope_500", fontSize: 12, lineHeight: 18 },
});
