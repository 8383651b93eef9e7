import type { ComponentProps } from "react";
import { Text as PlainText, type StyleProp, type TextStyle } from "react-native";
import { Text } from "./Text";

type Props = Omit<ComponentProps<typeof Text>, "children"> & {
  /** The translated text. Words between `<hl>` and `</hl>` are highlighted. */
  text: string;
  highlight: StyleProp<TextStyle>;
};

export function RichText({ text, highlight, ...rest }: Props) {
  return (
    <Text {...rest}>
      {text.split(/<hl>([^]*?)<\/hl>/).map((part, index) =>
        index % 2 === 1 ? (
          <PlainText key={index} style={highlight}>
            {part}
          </PlainText>
        ) : (
          part
        ),
      )}
    </Text>
  );
}
