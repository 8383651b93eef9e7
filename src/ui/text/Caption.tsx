import type { ComponentProps } from "react";
import { FittedText } from "./FittedText";
import { Text } from "./Text";

/** For buttons and the like: several words can wrap, but a single word is never broken. */
export const Caption = (props: ComponentProps<typeof Text>) =>
  typeof props.children === "string" && !props.children.includes(" ") ? (
    <FittedText {...props} />
  ) : (
    <Text {...props} />
  );
