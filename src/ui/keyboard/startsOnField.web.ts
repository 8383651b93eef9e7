import type { GestureResponderEvent } from "react-native";

/** In browsers, a press on a text field also reaches the views around it. */
export const startsOnField = ({ target }: GestureResponderEvent) =>
  (target as unknown as Element).matches("input, textarea");
