import { useState } from "react";
import type { LayoutChangeEvent } from "react-native";

type Grid = {
  /** So many columns when there is room. */
  most: number;
  /** Between the cells. */
  gap: number;
  /** What a cell needs beside its content: padding and frame of both sides. */
  padding: number;
};

const widthOf = ({ nativeEvent }: LayoutChangeEvent) => Math.ceil(nativeEvent.layout.width);

/**
 * Equal cells in wrapping rows, with fewer in a row when the widest content would not fit: on a narrow phone, and
 * for those who read large text. The grid and each cell's content, which must not shrink, report their size.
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
