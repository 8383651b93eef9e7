import type { RefObject } from "react";
import type { View } from "react-native";

/**
 * Keeps the browser from scrolling or selecting text during a movement that pulls the area down. `isOurs` is called for
 * each movement, with how far the finger has moved down since it touched the screen.
 */
export type UseCapturePulls = (
  area: RefObject<View | null>,
  isOurs: (down: number) => boolean,
) => void;
