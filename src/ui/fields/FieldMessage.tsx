import type { ReactNode } from "react";
import { useColorMode } from "@/base/settings/useColorMode";
import { Text } from "../text/Text";
import { useErrorColor } from "../text/useErrorColor";
import { fieldStyle } from "./formStyle";

type Props = { tone?: "error" | "warning"; children: ReactNode };

/** An error or a warning below a field or a form. */
export function FieldMessage({ tone = "error", children }: Props) {
  const { colorScheme } = useColorMode();
  const red = useErrorColor();
  return (
    <Text
      role="alert"
      style={[fieldStyle.message, { color: tone === "error" ? red : colorScheme.warningText }]}
    >
      {children}
    </Text>
  );
}
