import type { ComponentProps } from "react";
import { FittedText } from "./FittedText";
import { Text } from "./Text";

/** Of a button, say: several words may take several lines, a single one is never broken. */
export const Caption = (props: ComponentProps<typeof Text>) =>
  typeof props.children === "string" && !props.children.includes(" ") ? (
    <FittedText {...props} />
  ) : (
    <Text {...props} />
  );
