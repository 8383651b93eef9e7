import type { Schema } from "./schemas";

/** A service answered, but not with what it should. */
export class InvalidResponseError extends Error {
  override readonly name = "InvalidResponseError";

  constructor() {
    super("The service's answer can't be read");
  }
}

/** The checked answer as our own type. */
export function parseResponse<T>(schema: Schema<T>, response: unknown): T {
  const parsed = schema(response);
  if (parsed === undefined) throw new InvalidResponseError();
  return parsed;
}
