import type { GestureResponderEvent } from "react-native";

/**
 * Whether a press started on a text field. Always false on phones, where such a press doesn't reach the views around
 * the field.
 */
export const startsOnField = (_press: GestureResponderEvent) => false;
