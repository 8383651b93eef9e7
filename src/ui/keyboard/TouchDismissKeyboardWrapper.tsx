import { cloneElement, type ReactElement } from "react";
import { Keyboard, type ViewProps } from "react-native";
import { beginsOnField } from "./beginsOnField";

/** A tap beside the controls of its one child, a view, puts the on-screen keyboard away. */
export const TouchDismissKeyboardWrapper = ({ children }: { children: ReactElement<ViewProps> }) =>
  cloneElement(children, {
    onStartShouldSetResponder: (press) => !beginsOnField(press),
    onResponderRelease: () => Keyboard.dismiss(),
  });
