import type { KeyboardEvent } from "react";
import type { PressableProps } from "react-native";

/** Buttons respond to the space bar by themselves. Switches, radio buttons, and checkboxes need these props. */
export const pressOnSpace = (press: () => void) =>
  ({
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key !== " ") return;
      // Keeps the browser from scrolling the page.
      event.preventDefault();
      if (!event.repeat) press();
    },
  }) as PressableProps;
