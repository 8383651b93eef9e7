import type { GestureResponderEvent } from "react-native";

/** On a phone a text field takes its presses itself. */
export const startsOnField = (_press: GestureResponderEvent) => false;
