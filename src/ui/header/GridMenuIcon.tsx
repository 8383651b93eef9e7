/*
 * Draws a three-by-three grid as a single SVG path, built once when the module loads and reused
 * for every size and color.
 */
import Svg, { Path } from "react-native-svg";
import { AppColors } from "@/base/theme/palette";
import { box } from "../icons/shapes";

const SIDE = 3.7;
/**
 * Turns centers into starting edges: 12 - 3.7 / 2 = 10.15, so the middle square spans 10.15 to
 * 13.85.
 */
const PLACES = [5.2, 12, 18.8].map((middle) => middle - SIDE / 2);
const SQUARES = PLACES.flatMap((y) => PLACES.map((x) => box(x, y, SIDE, SIDE, 0.8))).join("");

type Props = { size?: number; color?: string };

/** The icon of the settings button: nine squares. */
export const GridMenuIcon = ({ size = 24, color = AppColors.contentSecondary }: Props) => (
  <Svg width={size} height={size} viewBox="0 0 24 24" aria-hidden>
    <Path d={SQUARES} fill={color} />
  </Svg>
);
