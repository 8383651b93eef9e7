import { StyleSheet, Text as PlainText, type TextProps, type TextStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { fontStack } from "./fontStack";
import { Typography } from "./Typography";

type Props = TextProps & { variant?: keyof typeof Typography };

/** Left to itself, a name in Arabic would stand at the far end of its line, away from what belongs to it. */
const PLAIN: TextStyle = { fontSize: 14, textAlign: "left" };

/** What browsers know in place of `allowFontScaling`: as on phones, bars keep the size of their captions. */
export const UNSCALED = { textSizeAdjust: "100%" };

/** Every text of the app. The caller's style overrides the variant, and that the defaults. */
export function Text({ variant, style, ...rest }: Props) {
  const { colorScheme } = useColorMode();
  const look = StyleSheet.flatten([
    PLAIN,
    { color: colorScheme.text },
    variant && Typography[variant],
    style,
  ]);
  if (look.fontFamily) look.fontFamily = fontStack(look.fontFamily);
  if (rest.allowFontScaling === false) Object.assign(look, UNSCALED);
  return <PlainText {...rest} style={look} />;
}
