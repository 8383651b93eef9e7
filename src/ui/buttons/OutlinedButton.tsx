import { StyleSheet } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { Button, type ButtonProps } from "./Button";

type Props = Omit<ButtonProps, "color"> & { frame?: "primary" | "neutral" };

/** For less important actions: a border instead of a filled background. */
export function OutlinedButton({ frame = "primary", style, ...rest }: Props) {
  const { colorScheme } = useColorMode();
  const borderColor = frame === "primary" ? colorScheme.primary : colorScheme.inputBorder;
  return <Button color="ghost" style={[styles.frame, { borderColor }, style]} {...rest} />;
}

const styles = StyleSheet.create({ frame: { borderWidth: 1 } });
