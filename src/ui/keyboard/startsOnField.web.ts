import type { GestureResponderEvent } from "react-native";

/** In a browser a press on a text field reaches the views around it, too. */
export const startsOnField = ({ target }: GestureResponderEvent) =>
  (target as unknown as Element).matches("input, textarea");
