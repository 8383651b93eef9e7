import { useEffect, useState } from "react";
import { createLatestOnly } from "./latestOnly";

/** Turns of one screen: the last one ends with it. */
export function useLatestOnly() {
  const [turns] = useState(createLatestOnly);
  useEffect(() => () => void turns.begin(), [turns]);
  return turns;
}
