import type { GestureResponderEvent } from "react-native";

/** Whether a press started on a text field. In browsers, such a press also reaches the views around the field. */
export const startsOnField = ({ target }: GestureResponderEvent) =>
  (target as unknown as Element).matches("input, textarea");
