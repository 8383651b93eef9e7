import Svg, { Circle, Path } from "react-native-svg";
import type { Coin } from "./coin";

/** A coin's picture beside its name; screen readers pass over it. */
export function CoinFace({ coin, size }: { coin: Coin; size: number }) {
  return (
    <Svg width={size} height={size} viewBox="0 0 32 32" fill="none" aria-hidden>
      <Circle cx={16} cy={16} r={16} fill={coin.ground} />
      {coin.shapes.map(({ d, line, opacity }) =>
        line ? (
          <Path
            key={d}
            d={d}
            stroke="#FFFFFF"
            strokeWidth={line}
            strokeOpacity={opacity}
            strokeLinecap="round"
            strokeLinejoin="round"
          />
        ) : (
          <Path key={d} d={d} fill="#FFFFFF" fillOpacity={opacity} />
        ),
      )}
    </Svg>
  );
}
