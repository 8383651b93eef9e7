import Svg, { Circle, Path } from "react-native-svg";
import type { Coin } from "./coin";

/** A coin's icon. Hidden from screen readers, since it's next to the coin's name. */
export const CoinFace = ({ coin, size }: { coin: Coin; size: number }) => (
  <Svg width={size} height={size} viewBox="0 0 32 32" fill="none" aria-hidden>
    <CoinShapes coin={coin} />
  </Svg>
);

/** The same for use inside an `Svg`, where it takes up 32 by 32. */
export const CoinShapes = ({ coin }: { coin: Coin }) => (
  <>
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
          fill="none"
        />
      ) : (
        <Path key={d} d={d} fill="#FFFFFF" fillOpacity={opacity} />
      ),
    )}
  </>
);
