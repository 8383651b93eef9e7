/*
 * Returns the text field that React Native reports as focused.
 */
import { TextInput } from "react-native";
import type { FocusedInput } from "./focusedInput.types";

export const focusedInput: FocusedInput = () => TextInput.State.currentlyFocusedInput();
