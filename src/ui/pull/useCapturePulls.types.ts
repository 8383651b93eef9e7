import type { RefObject } from "react";
import type { View } from "react-native";

/**
 * Keeps the browser from scrolling, or selecting texts, with a movement that pulls the area. `isOurs` is asked
 * for each movement, with how far the finger has come down since it touched.
 */
export type UseCapturePulls = (
  area: RefObject<View | null>,
  isOurs: (down: number) => boolean,
) => void;
