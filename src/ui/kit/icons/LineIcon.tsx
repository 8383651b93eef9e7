import Svg, { Path } from "react-native-svg";

/** Drawn on a field of 24 by 24 with a line of one width. */
const LINES = {
  check: "M5 12.5l4.5 4.5L19 7.5",
  cloudDownload:
    "M7 18.5a4.5 4.5 0 0 1-.6-8.96A6 6 0 0 1 18 8.9a4.8 4.8 0 0 1-.6 9.6M12 11.5v9M8.8 17.4l3.2 3.1 3.2-3.1",
  wrench:
    "M14.7 6.3a1 1 0 0 0 0 1.4l1.6 1.6a1 1 0 0 0 1.4 0l3.77-3.77a6 6 0 0 1-7.94 7.94l-6.91 6.91a2.12 2.12 0 0 1-3-3l6.91-6.91a6 6 0 0 1 7.94-7.94l-3.76 3.76z",
};

export type LineIconName = keyof typeof LINES;

type Props = { name: LineIconName; size: number; color: string; strokeWidth?: number };

/** An icon beside or inside something that has a name; screen readers pass over it. */
export function LineIcon({ name, size, color, strokeWidth = 1.8 }: Props) {
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" fill="none" aria-hidden>
      <Path
        d={LINES[name]}
        stroke={color}
        strokeWidth={strokeWidth}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Svg>
  );
}
