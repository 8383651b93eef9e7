import type { ComponentProps, ComponentType } from "react";
import type { Text } from "./Text";

type Props = ComponentProps<typeof Text> & {
  /** Where the text goes if it's shorter than the space available. */
  align?: "left" | "center";
};

/** A single line of text. If it's too long for its space, the font gets smaller. */
export type FittedText = ComponentType<Props>;
