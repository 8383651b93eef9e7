import { cloneElement, type ReactElement } from "react";
import { Keyboard, type ViewProps } from "react-native";
import { startsOnField } from "./startsOnField";

/** A tap beside the controls of its one child, a view, puts the on-screen keyboard away. */
export const TouchDismissKeyboardWrapper = ({ children }: { children: ReactElement<ViewProps> }) =>
  cloneElement(children, {
    onStartShouldSetResponder: (press) => !startsOnField(press),
    onResponderRelease: () => Keyboard.dismiss(),
  });
