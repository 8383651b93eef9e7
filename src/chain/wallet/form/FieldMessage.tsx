import type { ReactNode } from "react";
import { useColorMode } from "@/app/base/settings/useColorMode";
import { AppColors } from "@/app/base/theme/palette";
import { Text } from "@/ui/kit/text/Text";
import { fieldStyle } from "./formStyle";

type Props = { tone?: "error" | "warning"; children: ReactNode };

/** Below a field: what is wrong with it, or what to think over. */
export function FieldMessage({ tone = "error", children }: Props) {
  const { colorMode, colorScheme } = useColorMode();
  // The red of a frame is too dark for a small text on black.
  const red = colorMode === "dark" ? AppColors.errorLight : colorScheme.redPrimary;
  return (
    <Text
      role="alert"
      style={[fieldStyle.message, { color: tone === "error" ? red : colorScheme.warningText }]}
    >
      {children}
    </Text>
  );
}
