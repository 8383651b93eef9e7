import { cloneElement, type ReactElement } from "react";
import { Keyboard, type ViewProps } from "react-native";
import { startsOnField } from "./startsOnField";

/** Closes the on-screen keyboard on a tap outside the controls in `children`, which must be a single view. */
export const TouchDismissKeyboardWrapper = ({ children }: { children: ReactElement<ViewProps> }) =>
  cloneElement(children, {
    onStartShouldSetResponder: (press) => !startsOnField(press),
    onResponderRelease: () => Keyboard.dismiss(),
  });
