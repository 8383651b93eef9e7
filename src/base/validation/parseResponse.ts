import type { Schema } from "./schemas";

/** The service responded, but not with what was expected. */
export class InvalidResponseError extends Error {
  override readonly name = "InvalidResponseError";

  constructor() {
    super("The service sent an unexpected response");
  }
}

/** Returns the response as the schema's type, or throws if it doesn't match. */
export function parseResponse<T>(schema: Schema<T>, response: unknown): T {
  const parsed = schema(response);
  if (parsed === undefined) throw new InvalidResponseError();
  return parsed;
}
