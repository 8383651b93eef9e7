/*
 * Draws a picture of a phone in a 240 by 240 view box that scales to the requested size. Later
 * shapes paint over earlier ones, so the order runs from backdrop to phone body, screen, key and
 * word bars.
 */
import Svg, { Circle, Ellipse, G, Path, Rect } from "react-native-svg";
import { Gradient } from "@/ui/gradient/Gradient";

/**
 * Each entry is x, y and width. Both bars of a row fill x 86 to 154 with a gap of 6, as in 86 + 30
 * = 116, then 122 + 32 = 154. That leaves 10 units to either edge of the screen.
 */
const WORDS = [
  [86, 142, 30],
  [122, 142, 32],
  [86, 156, 22],
  [114, 156, 40],
  [86, 170, 36],
  [128, 170, 26],
] as const;

/** The key and the recovery phrase, on the phone and nowhere else. */
export function InstantIcon({ size }: { size: number }) {
  return (
    <Svg width={size} height={size} viewBox="0 0 240 240" fill="none" aria-hidden>
      <Gradient id="ownScreen" colors={["#26D3FF", "#146CFF", "#0B45C4"]} direction="diagonal" />
      <Gradient id="ownField" colors={["#E3EDFF", "#F7FAFF"]} />
      <Circle cx={120} cy={120} r={112} fill="url(#ownField)" />
      <Circle cx={120} cy={120} r={94} stroke="#A9C8FF" strokeWidth={1.5} strokeDasharray="4 7" />
      <Ellipse cx={120} cy={214} rx={48} ry={5} fill="#0B45C4" fillOpacity={0.12} />
      <Rect x={70} y={28} width={100} height={180} rx={20} fill="#0B1B3F" />
      <Rect x={76} y={34} width={88} height={168} rx={15} fill="url(#ownScreen)" />
      <Rect x={106} y={41} width={28} height={5} rx={2.5} fill="#0B1B3F" fillOpacity={0.55} />
      <G stroke="#FFFFFF" strokeWidth={8} strokeLinecap="round" strokeLinejoin="round">
        <Circle cx={120} cy={77} r={14} />
        <Path d="M120 91V124M120 110H131M120 123H134" />
      </G>
      {WORDS.map(([x, y, width]) => (
        <Rect
          key={`${x},${y}`}
          x={x}
          y={y}
          width={width}
          height={8}
          rx={4}
          fill="#FFFFFF"
          fillOpacity={0.55}
        />
      ))}
    </Svg>
  );
}
