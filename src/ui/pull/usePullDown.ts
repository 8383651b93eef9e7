import { useEffect, useState, type RefObject } from "react";
import { PanResponder, type PanResponderGestureState, type View } from "react-native";
import { startsOnField } from "../keyboard/startsOnField";
import { useCapturePulls } from "./useCapturePulls";

/** A finger that moves less still means a press. */
const MIN_DISTANCE = 10;

type Options = {
  /** Whether a movement down pulls the area; `from` is the height on the screen at which the finger touched. */
  mayPull: (from: number) => boolean;
  /** Whether the finger holds it from the start, where no control has taken the touch. */
  isHandle?: (from: number) => boolean;
  onGrab?: () => void;
  onMove: (down: number) => void;
  /** The finger has left; `speed` is in points a millisecond. */
  onEnd: (down: number, speed: number) => void;
};

function createPull(first: Options) {
  let options = first;
  let from = 0;
  let isPulled = false;
  /** The mouse marks text in a field, and may leave it on the way. */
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

/** Lets a finger or the mouse pull an area down. Controls and lists inside keep working. */
export function usePullDown(area: RefObject<View | null>, options: Options) {
  const [pull] = useState(() => createPull(options));
  useEffect(() => pull.update(options));
  useCapturePulls(area, pull.isOurs);
  return pull.panHandlers;
}
