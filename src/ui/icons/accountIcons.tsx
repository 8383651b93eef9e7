/*
 * Draws two icons of 40 by 40 as gradient lines on a faint disc.
 */
import type { ReactNode } from "react";
import Svg, { Circle, Path } from "react-native-svg";
import { Gradient } from "../gradient/Gradient";

/**
 * Defines the gradient under `id`. The shapes inside refer to it as `url(#id)`, so both must be
 * spelled alike. Each icon has its own id because browsers look ids up in the whole page.
 */
const Badge = ({ id, children }: { id: string; children: ReactNode }) => (
  <Svg width={40} height={40} viewBox="0 0 40 40" fill="none" aria-hidden>
    <Gradient id={id} direction="diagonal" colors={["#26D3FF", "#146CFF"]} />
    <Circle cx={20} cy={20} r={20} fill="#146CFF" fillOpacity={0.14} />
    {children}
  </Svg>
);

/**
 * Shared by the stroked shapes, so that their lines match.
 */
const line = { strokeWidth: 2.2, strokeLinecap: "round", strokeLinejoin: "round" } as const;

/** A person with a plus. */
export const CreateAccountIcon = () => (
  <Badge id="createAccount">
    <Circle cx={18} cy={15} r={4.5} stroke="url(#createAccount)" {...line} />
    <Path
      d="M9.5 29c.6-4.6 4-7 8.5-7 1.7 0 3.2.3 4.5 1M27.5 22.5v7M24 26h7"
      stroke="url(#createAccount)"
      {...line}
    />
  </Badge>
);

/** An arrow into a tray. */
export const ImportAccountIcon = () => (
  <Badge id="importAccount">
    <Path
      d="M20 9.5v13M15 17.8l5 5 5-5M10.5 24v4a2.5 2.5 0 0 0 2.5 2.5h14a2.5 2.5 0 0 0 2.5-2.5v-4"
      stroke="url(#importAccount)"
      {...line}
    />
  </Badge>
);
