import type { ReactNode } from "react";
import { Text as PlainText, type StyleProp, type TextStyle } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { fontStack } from "./fontStack";
import { Text } from "./Text";

type Props = {
  address: string;
  /** How many characters are highlighted at each end. The defaults depend on the kind of address. */
  highlightStart?: number;
  highlightEnd?: number;
  /** Replaces the middle with dots. */
  truncate?: boolean;
  style?: StyleProp<TextStyle>;
  /** Rendered after the address, within the same text. */
  children?: ReactNode;
};

/** An address with highlighted ends, since those are what people compare. */
export function HighlightedAddress({
  address,
  highlightStart = address.startsWith("0x") ? 6 : 12,
  highlightEnd = address.startsWith("0x") ? 4 : 6,
  truncate = false,
  style,
  children,
}: Props) {
  const { colorScheme } = useColorMode();
  const emphasis = { color: colorScheme.lightBlue, fontFamily: EMPHASIS };
  const tailIndex = address.length - highlightEnd;
  if (tailIndex <= highlightStart) {
    return (
      <Text style={style}>
        {address}
        {children}
      </Text>
    );
  }
  return (
    <Text style={style}>
      <PlainText style={emphasis}>{address.slice(0, highlightStart)}</PlainText>
      {truncate ? "..." : address.slice(highlightStart, tailIndex)}
      <PlainText style={emphasis}>{address.slice(tailIndex)}</PlainText>
      {children}
    </Text>
  );
}

const EMPHASIS = fontStack("IBMPlexMono_Bold");
