import { StyleSheet } from "react-native";

/** The captions and messages of form fields. */
export const fieldStyle = StyleSheet.create({
  label: { fontFamily: "Manrope_600", fontSize: 13, lineHeight: 20 },
  above: { marginBottom: 8 },
  message: { marginTop: 6, fontFamily: "Manrope_500", fontSize: 12, lineHeight: 18 },
});
