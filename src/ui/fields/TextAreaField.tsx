import type { ComponentProps } from "react";
import { StyleSheet } from "react-native";
import { TextField } from "./TextField";

/** The app-wide multiline field. */
export const TextAreaField = ({ style, ...rest }: ComponentProps<typeof TextField>) => (
  <TextField multiline {...rest} style={[styles.area, AS_HIGH_AS_ITS_TEXT, style]} />
);

/** Makes the field grow with its text in browsers. On phones, multiline fields do so anyway. */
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
