import type { ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { AppColors } from "@/base/theme/palette";
import { Text } from "../text/Text";
import { CheckInCircle, WarningSign } from "./resultIcons";

type Props = {
  isSuccess: boolean;
  text: string;
  subText?: string;
  /** The text color. White by default, since the overlays are dark in both color modes. */
  color?: string;
  /** The buttons below the text. */
  children?: ReactNode;
};

/** The result of a task, in the middle of the screen. */
export const TaskResult = ({
  isSuccess,
  text,
  subText,
  color = AppColors.white,
  children,
}: Props) => (
  <ScrollView contentContainerStyle={styles.page}>
    <View role="alert" style={styles.texts}>
      {isSuccess ? <CheckInCircle size={96} /> : <WarningSign size={96} />}
      <Text style={[styles.text, { color }]}>{text}</Text>
      {!!subText && <Text style={[styles.subText, { color }]}>{subText}</Text>}
    </View>
    {children && <View style={styles.ways}>{children}</View>}
  </ScrollView>
);

const styles = StyleSheet.create({
  page: { flexGrow: 1, alignItems: "center", justifyContent: "center", padding: 24, gap: 32 },
  texts: { alignItems: "center", gap: 12, maxWidth: 340 },
  text: {
    marginTop: 12,
    fontFamily: "SpaceGrotesk_500",
    fontSize: 20,
    lineHeight: 28,
    textAlign: "center",
  },
  subText: {
    fontFamily: "Manrope_500",
    fontSize: 14,
    lineHeight: 20,
    textAlign: "center",
    opacity: 0.7,
  },
  ways: { width: 200, gap: 8 },
});
