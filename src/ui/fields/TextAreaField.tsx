import type { ComponentProps } from "react";
import { StyleSheet } from "react-native";
import { TextField } from "./TextField";

/** The app-wide field for texts of several lines. */
export const TextAreaField = ({ style, ...rest }: ComponentProps<typeof TextField>) => (
  <TextField multiline {...rest} style={[styles.area, AS_HIGH_AS_ITS_TEXT, style]} />
);

/** For browsers; on phones every field of several lines is. */
const AS_HIGH_AS_ITS_TEXT = { fieldSizing: "content" } as object;

const styles = StyleSheet.create({
  area: {
    height: "auto",
    minHeight: 100,
    maxHeight: 160,
    padding: 12,
    lineHeight: 20,
    textAlignVertical: "top",
  },
});
