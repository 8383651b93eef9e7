import { useState } from "react";

/** Why there is no answer, also while it is asked for again: the cache itself has forgotten it by then. */
export function useLastFailure(failure: unknown): unknown {
  const [last, setLast] = useState<unknown>();
  const isNew = failure !== undefined && failure !== null && failure !== last;
  if (isNew) setLast(failure);
  return isNew ? failure : last;
}
