import { encodeQR } from "qr";
import { useMemo } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import Svg, { Path, Rect } from "react-native-svg";
import { useColorMode } from "@/app/base/settings/useColorMode";

type Props = {
  value: string;
  size?: number;
  /** The value is still to come: a spinner holds its place, as it does for an empty value. */
  isLoading?: boolean;
  loadingColor?: string;
  loadingSize?: number;
};

/** One bar for each run of dark squares in a row. */
function drawSquares(squares: boolean[][]): string {
  const bars = squares.map((row, y) => {
    const line = row.map((isDark) => (isDark ? "1" : "0")).join("");
    return Array.from(
      line.matchAll(/1+/g),
      ({ index, 0: run }) => `M${index} ${y}h${run.length}v1h-${run.length}z`,
    );
  });
  return bars.flat().join("");
}

/**
 * A text as QR code, dark on white in both colour modes: many readers take nothing else. The caller leaves a
 * white margin around it. Screen readers pass over it, so the text or another way stands beside it.
 */
export function QRCodeView({
  value,
  size = 100,
  isLoading = false,
  loadingColor,
  loadingSize = 40,
}: Props) {
  const { colorScheme } = useColorMode();
  const squares = useMemo(
    () => (value ? encodeQR(value, "raw", { ecc: "medium", border: 0 }) : []),
    [value],
  );
  if (isLoading || !value) {
    return (
      <View style={[styles.waiting, { width: size, height: size }]}>
        <ActivityIndicator size={loadingSize} color={loadingColor ?? colorScheme.primary} />
      </View>
    );
  }
  const side = squares.length;
  return (
    <Svg aria-hidden width={size} height={size} viewBox={`0 0 ${side} ${side}`}>
      <Rect width={side} height={side} fill="#FFFFFF" />
      <Path d={drawSquares(squares)} fill="#000000" />
    </Svg>
  );
}

const styles = StyleSheet.create({
  waiting: { alignItems: "center", justifyContent: "center" },
});
