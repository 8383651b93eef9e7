import { useId, type ReactNode } from "react";
import { StyleSheet, View, type StyleProp, type ViewStyle } from "react-native";
import Svg, { Circle, Path, Rect } from "react-native-svg";
import { AppColors } from "@/base/theme/palette";
import { Gradient } from "@/ui/gradient/Gradient";

type Props = {
  children?: ReactNode;
  side?: "front" | "back";
  style?: StyleProp<ViewStyle>;
};

/** The shape of a standard payment card. */
export const CARD_RATIO = 1.586;

/** A card that looks like a real one, with `children` on top. */
export const BrelCardArt = ({ children, side = "front", style }: Props) => (
  <View style={[styles.card, style]}>
    <View style={styles.picture}>{side === "front" ? <Front /> : <Back />}</View>
    {children}
  </View>
);

const WIDTH = 317.2;
const HEIGHT = 200;
const box = `0 0 ${WIDTH} ${HEIGHT}`;
const fills = { width: "100%", height: "100%", viewBox: box, preserveAspectRatio: "none" } as const;

/** Two hills under a moon, and the chip. */
function Front() {
  const id = useId();
  return (
    <Svg {...fills}>
      <Gradient
        id={id}
        direction="diagonal"
        colors={[AppColors.gradientKelvMid, AppColors.primary, AppColors.gradientVexaMid]}
      />
      <Rect width={WIDTH} height={HEIGHT} fill={`url(#${id})`} />
      <Circle cx={262} cy={46} r={70} fill="#ffffff" fillOpacity={0.07} />
      <Circle cx={262} cy={46} r={38} fill="#ffffff" fillOpacity={0.07} />
      <Path d="M0 150C70 96 140 190 317.2 104V200H0z" fill="#020202" fillOpacity={0.2} />
      <Path d="M0 182C110 130 190 204 317.2 150V200H0z" fill="#020202" fillOpacity={0.22} />
      <Rect x={266} y={22} width={32} height={24} rx={5} fill="#F3D98B" />
      <Path d="M266 34h11M287 34h11M277 22v24M287 22v24" stroke="#8A6A1F" strokeWidth={1} />
    </Svg>
  );
}

/** The magnetic stripe. */
function Back() {
  const id = useId();
  return (
    <Svg {...fills}>
      <Gradient
        id={id}
        direction="diagonal"
        colors={[AppColors.gradientVexaMid, AppColors.gradientKelvMid]}
      />
      <Rect width={WIDTH} height={HEIGHT} fill={`url(#${id})`} />
      <Rect y={18} width={WIDTH} height={30} fill="#020202" fillOpacity={0.75} />
    </Svg>
  );
}

const styles = StyleSheet.create({
  card: { width: "100%", aspectRatio: CARD_RATIO, overflow: "hidden", borderRadius: 16 },
  picture: { ...StyleSheet.absoluteFill, pointerEvents: "none" },
});
