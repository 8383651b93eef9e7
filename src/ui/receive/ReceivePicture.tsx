import { useMemo, type Ref } from "react";
import Svg, { G, Path, Rect, Text, TSpan } from "react-native-svg";
import { AppColors } from "@/base/theme/palette";
import { Gradient } from "../gradient/Gradient";
import { qrSquares } from "../qr/qrSquares";
import { fontStack } from "../text/fontStack";
import type { Coin } from "../tokens/coin";
import { CoinShapes } from "../tokens/CoinFace";

export const PICTURE = { width: 320, height: 440 };

const QR = { x: 34, y: 82, size: 252 };
const LETTERS_A_LINE = 34;

type Props = {
  ref: Ref<Svg>;
  coin: Coin;
  qrValue: string;
  addressText: string;
};

/** The card as one drawing: coin, code and address, on white, as readers and printers like it. */
export function ReceivePicture({ ref, coin, qrValue, addressText }: Props) {
  const { path, side } = useMemo(() => qrSquares(qrValue), [qrValue]);
  const lines = addressText.match(new RegExp(`.{1,${LETTERS_A_LINE}}`, "g")) ?? [];
  const { width, height } = PICTURE;
  return (
    <Svg ref={ref} width={width} height={height} viewBox={`0 0 ${width} ${height}`}>
      <Gradient
        id="receiveFrame"
        colors={[AppColors.gradientBlueStart, AppColors.gradientBlueEnd]}
      />
      <Rect width={width} height={height} fill="#FFFFFF" />
      <G transform={`translate(${width / 2 - 24} 16) scale(1.5)`}>
        <CoinShapes coin={coin} />
      </G>
      <Rect
        x={QR.x - 5}
        y={QR.y - 5}
        width={QR.size + 10}
        height={QR.size + 10}
        rx={14}
        fill="none"
        stroke="url(#receiveFrame)"
        strokeWidth={3}
      />
      <G transform={`translate(${QR.x} ${QR.y}) scale(${QR.size / side})`}>
        <Path d={path} fill="#000000" />
      </G>
      <Text
        fill="#1c2024"
        fontFamily={fontStack("IBMPlexMono")}
        fontSize={13}
        textAnchor="middle"
        y={QR.y + QR.size + 32}
      >
        {lines.map((line, at) => (
          <TSpan key={at} x={width / 2} dy={at === 0 ? 0 : 20}>
            {line}
          </TSpan>
        ))}
      </Text>
    </Svg>
  );
}
