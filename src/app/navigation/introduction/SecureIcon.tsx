/*
 * Layers a shield with a keyhole over a lattice inside a 240 by 240 view box. The gradient ids
 * differ from those in InstantIcon, since on the web ids are looked up in the whole document.
 */
import Svg, { Circle, Ellipse, G, Path } from "react-native-svg";
import { Gradient } from "@/ui/gradient/Gradient";

// A shield in front of a lattice, since post-quantum keys are based on a hard problem about lattices.
const LATTICE =
  "M28 92L76 44L164 44L212 92L212 148L164 196L76 196L28 148ZM76 44L120 92L164 44M28 92L120 92L212 92M28 148L120 148L212 148M76 196L120 148L164 196M28 92L76 120L28 148M212 92L164 120L212 148";
/**
 * The corners of the lattice's outline, which must match the start of LATTICE. The inner
 * junctions, such as 120,92, get no dot because the shield covers them.
 */
const NODES = [
  [28, 92],
  [76, 44],
  [164, 44],
  [212, 92],
  [212, 148],
  [164, 196],
  [76, 196],
  [28, 148],
] as const;
/**
 * Symmetric about x = 120.
 */
const SHIELD =
  "M120 50C102 64 82 71 62 73V120C62 158 86 182 120 198C154 182 178 158 178 120V73C158 71 138 64 120 50Z";

export function SecureIcon({ size }: { size: number }) {
  // The dark overlay repeats the right half of SHIELD in reverse direction, so a change to one
  // needs the same change in the other. The light outline comes after it so that the overlay
  // doesn't darken it.
  return (
    <Svg width={size} height={size} viewBox="0 0 240 240" fill="none" aria-hidden>
      <Gradient id="secureShield" colors={["#26D3FF", "#146CFF", "#0B45C4"]} direction="diagonal" />
      <Gradient id="secureField" colors={["#E3EDFF", "#F7FAFF"]} />
      <Circle cx={120} cy={120} r={112} fill="url(#secureField)" />
      <Path d={LATTICE} stroke="#A9C8FF" strokeWidth={1.5} strokeLinejoin="round" />
      {NODES.map(([x, y]) => (
        <Circle
          key={`${x},${y}`}
          cx={x}
          cy={y}
          r={4.5}
          fill="#FFFFFF"
          stroke="#5C9AFF"
          strokeWidth={2}
        />
      ))}
      <Ellipse cx={120} cy={208} rx={52} ry={6} fill="#0B45C4" fillOpacity={0.12} />
      <Path d={SHIELD} fill="url(#secureShield)" />
      <Path
        d="M120 50C138 64 158 71 178 73V120C178 158 154 182 120 198Z"
        fill="#06123A"
        fillOpacity={0.14}
      />
      <Path d={SHIELD} stroke="#FFFFFF" strokeOpacity={0.35} strokeWidth={2} />
      <G fill="#FFFFFF">
        <Circle cx={120} cy={113} r={16} />
        <Path d="M113 122H127L132 152A3 3 0 0 1 129 155.500H111A3 3 0 0 1 108 152Z" />
      </G>
    </Svg>
  );
}
