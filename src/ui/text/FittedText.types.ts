import type { ComponentProps, ComponentType } from "react";
import type { Text } from "./Text";

type Props = ComponentProps<typeof Text> & {
  /** Where a text stands that is shorter than its place. */
  align?: "left" | "center";
};

/** One line that never loses its end: where it is too long for its place, all of its letters are smaller. */
export type FittedText = ComponentType<Props>;
