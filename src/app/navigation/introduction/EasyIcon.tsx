import Svg, { Circle, G, Path } from "react-native-svg";
import { MARK } from "@/ui/brand/norvaneMark";
import { Gradient } from "@/ui/gradient/Gradient";

/** Position on the ring, radius, and color. */
const COINS = [
  [180, 48, 13, "#F5B53D"],
  [211, 97, 9, "#26C6A6"],
  [72, 201, 14, "#5C9AFF"],
  [30, 146, 9, "#9A86FF"],
] as const;

/** Norvane and Vexa, held together by a ring, with coins of other chains around them. */
export function EasyIcon({ size }: { size: number }) {
  return (
    <Svg width={size} height={size} viewBox="0 0 240 240" fill="none" aria-hidden>
      <Gradient id="easyNorvane" colors={["#26D3FF", "#146CFF", "#0B45C4"]} direction="diagonal" />
      <Gradient id="easyVexa" colors={["#9A86FF", "#4A2FBD"]} direction="diagonal" />
      <Gradient id="easyField" colors={["#E3EDFF", "#F7FAFF"]} />
      <Circle cx={120} cy={120} r={112} fill="url(#easyField)" />
      <Circle cx={120} cy={120} r={94} stroke="#A9C8FF" strokeWidth={1.5} />
      {COINS.map(([x, y, radius, color]) => (
        <G key={color}>
          <Circle cx={x} cy={y} r={radius + 3} fill="#FFFFFF" />
          <Circle cx={x} cy={y} r={radius} fill={color} />
          <Circle cx={x} cy={y} r={radius * 0.55} stroke="#FFFFFF" strokeWidth={2} />
        </G>
      ))}
      <Circle cx={154} cy={146} r={43} fill="url(#easyVexa)" />
      <Path
        d="M142 134L156 161L170 134"
        stroke="#FFFFFF"
        strokeWidth={7}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
      <Circle cx={92} cy={98} r={53} fill="#EDF3FF" />
      <Circle cx={92} cy={98} r={48} fill="url(#easyNorvane)" />
      <G transform="translate(60 66)">
        <Path
          d={MARK.stroke}
          stroke="#FFFFFF"
          strokeWidth={7}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      </G>
    </Svg>
  );
}
