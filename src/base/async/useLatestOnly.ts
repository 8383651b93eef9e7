import { useEffect, useState } from "react";
import { createLatestOnly } from "./latestOnly";

/** `createLatestOnly` for a component. Its last turn ends when it unmounts. */
export function useLatestOnly() {
  const [turns] = useState(createLatestOnly);
  useEffect(() => () => void turns.begin(), [turns]);
  return turns;
}
