import { StyleSheet, Text as PlainText, type TextProps, type TextStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { fontStack } from "./fontStack";
import { Typography } from "./Typography";
import { growsAtMost } from "./useTextScale";

type Props = TextProps & { variant?: keyof typeof Typography };

/** Left to itself, a name in Arabic would stand at the far end of its line, away from what belongs to it. */
const PLAIN: TextStyle = { fontSize: 14, textAlign: "left" };

/** A title is read easily as it is: for those who have set all text larger it grows less, and leaves room for that. */
const LARGE = 24;
const LARGE_GROWS_AT_MOST = 1.3;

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
  const isLarge = (look.fontSize ?? 0) >= LARGE;
  const most = rest.maxFontSizeMultiplier ?? (isLarge ? LARGE_GROWS_AT_MOST : undefined);
  if (rest.allowFontScaling === false) Object.assign(look, UNSCALED);
  else if (most) Object.assign(look, growsAtMost(most));
  return <PlainText {...rest} maxFontSizeMultiplier={most} style={look} />;
}
