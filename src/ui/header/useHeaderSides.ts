import { useWindowDimensions } from "react-native";
import { PAGE_COLUMN } from "../measures/measures";

/** In a wide window a header's controls stand over the sides of the page, not in the corners of the window. */
export function useHeaderSides() {
  const margin = Math.max(0, (useWindowDimensions().width - PAGE_COLUMN.maxWidth) / 2);
  return {
    headerLeftContainerStyle: { marginStart: margin },
    headerRightContainerStyle: { marginEnd: margin },
  };
}
