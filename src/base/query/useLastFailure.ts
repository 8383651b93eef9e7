import { useState } from "react";

/** The latest error, even during a retry, when the query itself no longer has it. */
export function useLastFailure(failure: unknown): unknown {
  const [last, setLast] = useState<unknown>();
  const isNew = failure !== undefined && failure !== null && failure !== last;
  if (isNew) setLast(failure);
  return isNew ? failure : last;
}
