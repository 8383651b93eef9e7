import { useMemo } from "react";
import { StyleSheet, View } from "react-native";
import Svg, { Path, Rect } from "react-native-svg";
import { useColorMode } from "@/base/settings/useColorMode";
import { qrSquares } from "./qrSquares";
import { LoadingIndicator } from "../loading/LoadingIndicator";

type Props = {
  value: string;
  size?: number;
  /** The value is still to come: a spinner holds its place. An empty value leaves it empty. */
  isLoading?: boolean;
  loadingColor?: string;
  loadingSize?: number;
};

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
