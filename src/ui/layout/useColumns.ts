import { useState } from "react";
import type { LayoutChangeEvent } from "react-native";

type Grid = {
  /** The number of columns if there's enough room. */
  most: number;
  /** Between the cells. */
  gap: number;
  /** The width that a cell needs besides its content: the padding and borders on both sides. */
  padding: number;
};

const widthOf = ({ nativeEvent }: LayoutChangeEvent) => Math.ceil(nativeEvent.layout.width);

/**
 * Lays out cells of equal width in rows. A row has fewer cells if the widest content wouldn't fit, as on a narrow phone
 * or with large text. Pass `measureGrid` to the grid and `measureContent` to each cell's content, which must not
 * shrink.
 */
export function useColumns({ most, gap, padding }: Grid) {
  const [gridWidth, setGridWidth] = useState(0);
  const [widest, setWidest] = useState(0);
  const fitting = Math.floor((gridWidth + gap) / (widest + padding + gap));
  const columns = gridWidth ? Math.max(1, Math.min(most, fitting)) : most;
  return {
    width: gridWidth
      ? Math.floor((gridWidth - gap * (columns - 1)) / columns)
      : (`${Math.floor(90 / most)}%` as const),
    measureGrid: (event: LayoutChangeEvent) =>
      setGridWidth(Math.floor(event.nativeEvent.layout.width)),
    measureContent: (event: LayoutChangeEvent) => {
      const width = widthOf(event);
      setWidest((before) => Math.max(before, width));
    },
  };
}
