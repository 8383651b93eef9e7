import type { RefObject } from "react";
import type { View } from "react-native";

/**
 * Keeps the browser from scrolling or selecting text while the user pulls the area down. `isOurs` gets how far the
 * finger has moved down since it touched the screen, and returns whether that's a pull.
 */
export type UseCapturePulls = (
  area: RefObject<View | null>,
  isOurs: (down: number) => boolean,
) => void;
