import { StyleSheet, Text as PlainText, type TextProps, type TextStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { fontStack } from "./fontStack";
import { Typography } from "./Typography";
import { maxFontScaleStyle } from "./useTextScale";

type Props = TextProps & { variant?: keyof typeof Typography };

/** Left to itself, a name in Arabic would stand at the far end of its line, away from what belongs to it. */
const PLAIN: TextStyle = { fontSize: 14, textAlign: "left" };

/** A title is read easily as it is: for those who have set all text larger it grows less, and leaves room for that. */
const LARGE_FONT_SIZE = 24;
const MAX_LARGE_FONT_SCALE = 1.3;

/** What browsers know in place of `allowFontScaling`: as on phones, bars keep the size of their captions. */
export const UNSCALED = { textSizeAdjust: "100%" };

/** Every text of the app. The caller's style overrides the variant, and that the defaults. */
export function Text({ variant, style, ...rest }: Props) {
  const { colorScheme } = useColorMode();
  const flatStyle = StyleSheet.flatten([
    PLAIN,
    { color: colorScheme.text },
    variant && Typography[variant],
    style,
  ]);
  if (flatStyle.fontFamily) flatStyle.fontFamily = fontStack(flatStyle.fontFamily);
  const isLarge = (flatStyle.fontSize ?? 0) >= LARGE_FONT_SIZE;
  const maxScale = rest.maxFontSizeMultiplier ?? (isLarge ? MAX_LARGE_FONT_SCALE : undefined);
  if (rest.allowFontScaling === false) Object.assign(flatStyle, UNSCALED);
  else if (maxScale) Object.assign(flatStyle, maxFontScaleStyle(maxScale));
  return <PlainText {...rest} maxFontSizeMultiplier={maxScale} style={flatStyle} />;
}
