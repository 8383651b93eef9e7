import type { Schema } from "./readers";

/** A service answered, but not with what it should. */
export class MalformedAnswer extends Error {
  override readonly name = "MalformedAnswer";

  constructor() {
    super("The service's answer can't be read");
  }
}

/** The checked answer as our own type. */
export function readAnswer<T>(reader: Schema<T>, answer: unknown): T {
  const read = reader(answer);
  if (read === undefined) throw new MalformedAnswer();
  return read;
}
