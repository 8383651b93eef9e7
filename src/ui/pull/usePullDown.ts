import { useEffect, useState, type RefObject } from "react";
import { PanResponder, type PanResponderGestureState, type View } from "react-native";
import { startsOnField } from "../keyboard/startsOnField";
import { useCapturePulls } from "./useCapturePulls";

/** Moving the finger less than this still counts as a press. */
const MIN_DISTANCE = 10;

type Options = {
  /** Whether moving down pulls the area. `from` is the vertical position on the screen where the touch started. */
  mayPull: (from: number) => boolean;
  /**
   * Whether a touch here grabs the area immediately, before the finger moves. Controls inside the area still get their
   * touches.
   */
  isHandle?: (from: number) => boolean;
  onGrab?: () => void;
  onMove: (down: number) => void;
  /** Called when the pull ends. `speed` is in points per millisecond. */
  onEnd: (down: number, speed: number) => void;
};

function createPull(first: Options) {
  let options = first;
  let from = 0;
  let isPulled = false;
  /** The mouse is selecting text in a field, and may leave the field while doing so. */
  let selectsText = false;
  const end = (_: unknown, { dy, vy }: PanResponderGestureState) => {
    isPulled = false;
    options.onEnd(Math.max(0, dy), vy);
  };
  const { panHandlers } = PanResponder.create({
    onStartShouldSetPanResponderCapture: (press) => {
      from = press.nativeEvent.pageY;
      selectsText =
        (press.nativeEvent as { type?: string }).type === "mousedown" && startsOnField(press);
      return false;
    },
    onStartShouldSetPanResponder: () => options.isHandle?.(from) ?? false,
    onMoveShouldSetPanResponder: (_, { dx, dy }) =>
      !selectsText && dy > MIN_DISTANCE && dy > Math.abs(dx) && options.mayPull(from),
    onPanResponderGrant: () => {
      isPulled = true;
      options.onGrab?.();
    },
    onPanResponderMove: (_, { dy }) => options.onMove(Math.max(0, dy)),
    onPanResponderRelease: end,
    onPanResponderTerminate: end,
  });
  return {
    panHandlers,
    isOurs: (down: number) => isPulled || (!selectsText && down > 0 && options.mayPull(from)),
    update: (next: Options) => {
      options = next;
    },
  };
}

/** Lets the user pull an area down with a finger or the mouse. Controls and lists inside it keep working. */
export function usePullDown(area: RefObject<View | null>, options: Options) {
  const [pull] = useState(() => createPull(options));
  useEffect(() => pull.update(options));
  useCapturePulls(area, pull.isOurs);
  return pull.panHandlers;
}
