import type { KeyboardEvent } from "react";
import type { ViewProps } from "react-native";

const STEPS: Partial<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };

/** Alt+Up and Alt+Down move a row, just as dragging does. */
export const keyboardMoveProps = (move: (steps: number) => void) =>
  ({
    onKeyDown: (event: KeyboardEvent) => {
      const steps = event.altKey && STEPS[event.key];
      if (!steps) return;
      event.preventDefault();
      move(steps);
    },
  }) as ViewProps;
