import { useMemo, type Ref } from "react";
import Svg, { G, Path, Rect, Text, TSpan } from "react-native-svg";
import { AppColors } from "@/base/theme/palette";
import { Gradient } from "../gradient/Gradient";
import { qrSquares } from "../qr/qrSquares";
import { fontStack } from "../text/fontStack";
import type { Coin } from "../tokens/coin";
import { CoinShapes } from "../tokens/CoinFace";

export const RECEIVE_FRAME = [AppColors.gradientBlueStart, AppColors.gradientBlueEnd] as const;

const WIDTH = 320;
const HEIGHT = 440;
const TITLE_HEIGHT = 26;
const NOTE_LINE_HEIGHT = 16;
const CHARS_PER_NOTE_LINE = 48;

/** SVG text doesn't wrap by itself. */
function linesOf(note: string): string[] {
  const lines = [""];
  for (const word of note.split(" ")) {
    const line = `${lines.at(-1)} ${word}`.trim();
    if (line.length > CHARS_PER_NOTE_LINE) lines.push(word);
    else lines[lines.length - 1] = line;
  }
  return lines;
}

export type PictureTexts = {
  /** Below the coin. */
  title?: string;
  /** Below the address: what users should know before they receive payments at it. */
  notes?: readonly string[];
};

export function pictureSize({ title, notes = [] }: PictureTexts) {
  const lines = notes.flatMap(linesOf).length;
  const height = HEIGHT + (title ? TITLE_HEIGHT : 0) + lines * NOTE_LINE_HEIGHT;
  return { width: WIDTH, height };
}

const QR = { x: 34, y: 82, size: 252 };
const CHARS_PER_LINE = 34;

type Props = PictureTexts & {
  ref: Ref<Svg>;
  coin: Coin;
  qrValue: string;
  addressText: string;
  /** The colors of the frame around the QR code. */
  frame: readonly string[];
};

/** The card as a single image with the coin, QR code, and address. It's on white, which suits scanners and printers. */
export function ReceivePicture({
  ref,
  coin,
  qrValue,
  addressText,
  frame,
  title,
  notes = [],
}: Props) {
  const { path, side } = useMemo(() => qrSquares(qrValue), [qrValue]);
  const lines = addressText.match(new RegExp(`.{1,${CHARS_PER_LINE}}`, "g")) ?? [];
  const { width, height } = pictureSize({ title, notes });
  const noteLines = notes.flatMap(linesOf);
  const letters = { fontFamily: fontStack("Manrope_500"), textAnchor: "middle" } as const;
  return (
    <Svg ref={ref} width={width} height={height} viewBox={`0 0 ${width} ${height}`}>
      <Gradient id="receiveFrame" colors={frame} />
      <Rect width={width} height={height} fill="#FFFFFF" />
      <G transform={`translate(${width / 2 - 24} 16) scale(1.5)`}>
        <CoinShapes coin={coin} />
      </G>
      {title && (
        <Text {...letters} fill="#1c2024" fontSize={15} x={width / 2} y={84}>
          {title}
        </Text>
      )}
      <G transform={`translate(0 ${title ? TITLE_HEIGHT : 0})`}>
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
          {lines.map((line, index) => (
            <TSpan key={index} x={width / 2} dy={index === 0 ? 0 : 20}>
              {line}
            </TSpan>
          ))}
        </Text>
        <Text {...letters} fill="#8a5a00" fontSize={11} y={HEIGHT - 12}>
          {noteLines.map((line, index) => (
            <TSpan key={index} x={width / 2} dy={index === 0 ? 0 : NOTE_LINE_HEIGHT}>
              {line}
            </TSpan>
          ))}
        </Text>
      </G>
    </Svg>
  );
}
