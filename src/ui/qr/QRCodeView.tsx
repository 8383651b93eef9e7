import { useMemo } from "react";
import { StyleSheet, View } from "react-native";
import Svg, { Path, Rect } from "react-native-svg";
import { useColorMode } from "@/base/settings/useColorMode";
import { qrSquares } from "./qrSquares";
import { LoadingIndicator } from "../loading/LoadingIndicator";

type Props = {
  value: string;
  size?: number;
  /** The value is still loading, so a spinner takes its place. Without this, an empty value leaves the space empty. */
  isLoading?: boolean;
  loadingColor?: string;
  loadingSize?: number;
};

/**
 * A QR code, dark on white in both color modes, since many readers can't read anything else. The caller must leave a
 * white margin around it. It's hidden from screen readers, so show the text or an alternative next to it.
 */
export function QRCodeView({
  value,
  size = 100,
  isLoading = false,
  loadingColor,
  loadingSize = 40,
}: Props) {
  const { colorScheme } = useColorMode();
  const squares = useMemo(() => (value ? qrSquares(value) : undefined), [value]);
  if (isLoading || !squares) {
    return (
      <View style={[styles.waiting, { width: size, height: size }]}>
        {isLoading && (
          <LoadingIndicator size={loadingSize} color={loadingColor ?? colorScheme.primary} />
        )}
      </View>
    );
  }
  const { path, side } = squares;
  return (
    <Svg aria-hidden width={size} height={size} viewBox={`0 0 ${side} ${side}`}>
      <Rect width={side} height={side} fill="#FFFFFF" />
      <Path d={path} fill="#000000" />
    </Svg>
  );
}

const styles = StyleSheet.create({
  waiting: { alignItems: "center", justifyContent: "center" },
});
