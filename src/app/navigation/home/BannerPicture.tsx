import Svg, { Circle, Path, Rect } from "react-native-svg";
import { Gradient } from "@/ui/gradient/Gradient";
import { OWN_COINS } from "@/ui/tokens/ownCoins";

const COINS = [
  { x: 236, y: 22, size: 40 },
  { x: 290, y: 8, size: 28 },
  { x: 322, y: 42, size: 20 },
];
const FINS = [0, 1, 2, 3, 4, 5];

/** A mining machine that produces coins. */
export const BannerPicture = () => (
  <Svg width="100%" height="100%" viewBox="0 0 375 80" preserveAspectRatio="xMidYMid slice">
    <Gradient id="bannerGround" direction="right" colors={["#06123A", "#0A3680", "#146CFF"]} />
    <Gradient id="bannerMetal" direction="diagonal" colors={["#E8EEF9", "#8FA3C7"]} />
    <Rect width={375} height={80} fill="url(#bannerGround)" />
    <Rect x={52} y={18} width={104} height={44} rx={8} fill="url(#bannerMetal)" />
    <Circle cx={78} cy={40} r={14} fill="#0C1A42" />
    <Path
      d="M78 28v24M66 40h24M69.5 31.5l17 17M86.5 31.5l-17 17"
      stroke="#5C9AFF"
      strokeWidth={2}
      strokeLinecap="round"
    />
    {FINS.map((fin) => (
      <Rect key={fin} x={102 + fin * 8} y={26} width={4} height={28} rx={2} fill="#0C1A42" />
    ))}
    <Path
      d="M168 40h44M200 30l12 10-12 10"
      stroke="#26D3FF"
      strokeWidth={3}
      strokeLinecap="round"
      strokeLinejoin="round"
      fill="none"
    />
    {COINS.map(({ x, y, size }) => (
      <Svg key={x} x={x} y={y} width={size} height={size} viewBox="0 0 32 32">
        <Circle cx={16} cy={16} r={15} fill={OWN_COINS.kelv.ground} stroke="#8AB6FF" />
        <Path
          d={OWN_COINS.kelv.shapes[0]?.d}
          stroke="#FFFFFF"
          strokeWidth={3}
          strokeLinecap="round"
          strokeLinejoin="round"
          fill="none"
        />
      </Svg>
    ))}
  </Svg>
);
