import type { GestureResponderEvent } from "react-native";

/** On phones, a press on a text field doesn't reach the views around it. */
export const startsOnField = (_press: GestureResponderEvent) => false;
