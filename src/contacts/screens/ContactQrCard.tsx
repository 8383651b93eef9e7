/*
 * Draws `value` as a black QR code on a white, rounded card.
 */
import { useMemo, type Ref } from "react";
import Svg, { G, Path, Rect } from "react-native-svg";
import { qrSquares } from "@/ui/qr/qrSquares";

const CODE = 160;
const PADDING = 16;
/**
 * 160 + 2 * 16 = 192, the width and height of the card.
 */
export const CARD_SIZE = CODE + 2 * PADDING;

/** A single SVG, white margin included, so that it can be saved as an image. */
export function ContactQrCard({ ref, value }: { ref: Ref<Svg>; value: string }) {
  // `side` is the code's width in path units. A side of 40 is scaled by 160 / 40 = 4 to fill the
  // code area.
  const { path, side } = useMemo(() => qrSquares(value), [value]);
  return (
    <Svg
      ref={ref}
      aria-hidden
      width={CARD_SIZE}
      height={CARD_SIZE}
      viewBox={`0 0 ${CARD_SIZE} ${CARD_SIZE}`}
    >
      <Rect width={CARD_SIZE} height={CARD_SIZE} rx={12} fill="#FFFFFF" />
      <G transform={`translate(${PADDING} ${PADDING}) scale(${CODE / side})`}>
        <Path d={path} fill="#000000" />
      </G>
    </Svg>
  );
}
