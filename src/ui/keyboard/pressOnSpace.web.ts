import type { KeyboardEvent } from "react";
import type { PressableProps } from "react-native";

/** Buttons answer to the space bar by themselves; switches and tick boxes need this among their properties. */
export const pressOnSpace = (press: () => void) =>
  ({
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key !== " ") return;
      // The browser would scroll the page.
      event.preventDefault();
      if (!event.repeat) press();
    },
  }) as PressableProps;
