import { useWindowDimensions } from "react-native";
import Svg, { Circle, Ellipse, G, Path, Rect } from "react-native-svg";
import { Gradient } from "../gradient/Gradient";
import { useTextScale } from "../text/useTextScale";
import { MARK } from "./norvaneMark";

/** The smallest window height at which the picture fits at full size along with a heading and two buttons. */
const FULL_SIZE_HEIGHT = 700;

/**
 * A wallet holding a Norvane card and a Vexa card. Shrinks in short windows, so that the buttons below it stay visible.
 */
export function WalletPicture({ size: maxSize }: { size: number }) {
  const room = useWindowDimensions().height / (FULL_SIZE_HEIGHT * useTextScale());
  const size = Math.round(maxSize * Math.min(1, room));
  return (
    <Svg width={size} height={size} viewBox="0 0 280 280" fill="none" aria-hidden>
      <Gradient id="walletHalo" colors={["#146CFF", "#26D3FF"]} />
      <Gradient
        id="walletNorvane"
        direction="diagonal"
        colors={["#26D3FF", "#146CFF", "#0B45C4"]}
      />
      <Gradient id="walletVexa" direction="diagonal" colors={["#9A86FF", "#4A2FBD"]} />
      <Gradient id="walletBody" direction="diagonal" colors={["#1B3C86", "#0C1A42"]} />
      <Circle cx={140} cy={140} r={126} fill="url(#walletHalo)" fillOpacity={0.1} />
      <Circle cx={140} cy={140} r={104} stroke="#5C9AFF" strokeOpacity={0.35} strokeWidth={1.5} />
      <Circle cx={66} cy={67} r={5} fill="#26D3FF" />
      <Circle cx={236} cy={101} r={4} fill="#9A86FF" />
      <Circle cx={88} cy={230} r={5} fill="#5C9AFF" />
      <Ellipse cx={140} cy={226} rx={78} ry={7} fill="#06123A" fillOpacity={0.25} />
      <Rect
        x={82}
        y={62}
        width={132}
        height={90}
        rx={12}
        fill="url(#walletVexa)"
        transform="rotate(7 150 110)"
      />
      <G transform="rotate(-5 130 120)">
        <Rect x={68} y={78} width={136} height={92} rx={12} fill="url(#walletNorvane)" />
        <G transform="translate(74 80) scale(0.5)">
          <Path
            d={MARK.stroke}
            stroke="#FFFFFF"
            strokeWidth={8}
            strokeLinecap="round"
            strokeLinejoin="round"
          />
        </G>
        <Rect x={162} y={91} width={28} height={7} rx={3.5} fill="#FFFFFF" fillOpacity={0.6} />
      </G>
      <Rect x={56} y={122} width={168} height={98} rx={18} fill="url(#walletBody)" />
      <Rect
        x={57}
        y={123}
        width={166}
        height={96}
        rx={17}
        stroke="#5C9AFF"
        strokeOpacity={0.4}
        strokeWidth={2}
      />
      <Path
        d="M70 138H210"
        stroke="#8AB6FF"
        strokeOpacity={0.35}
        strokeWidth={2}
        strokeDasharray="5 5"
      />
      <Path d="M224 153H190A18 18 0 0 0 190 189H224Z" fill="#146CFF" />
      <Circle cx={192} cy={171} r={7} fill="#FFFFFF" />
    </Svg>
  );
}
