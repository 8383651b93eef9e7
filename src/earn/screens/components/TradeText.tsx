import type { TextProps } from "react-native";
import { Text } from "@/ui/text/Text";
import { useTradeTheme } from "./tradeTheme";

type Props = TextProps & {
  tone?: "light" | "grey" | "primary" | "success";
  variant?: "title" | "body" | "caption" | "strong";
};

const TONES = {
  light: "textLight",
  grey: "textGrey",
  primary: "primaryText",
  success: "success",
} as const;
const VARIANTS = {
  title: { fontFamily: "SpaceGrotesk_600", fontSize: 18, lineHeight: 24 },
  strong: { fontFamily: "Manrope_600", fontSize: 15, lineHeight: 20 },
  body: { fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20 },
  caption: { fontFamily: "Manrope_500", fontSize: 12, lineHeight: 16 },
} as const;

export function TradeText({ tone = "light", variant = "body", style, ...rest }: Props) {
  const theme = useTradeTheme();
  return <Text {...rest} style={[VARIANTS[variant], { color: theme[TONES[tone]] }, style]} />;
}
