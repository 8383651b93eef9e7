import type * as z from "zod/mini";

/** A service answered, but not with what it should. Names the members at fault, never their values. */
export class MalformedAnswer extends Error {
  override readonly name = "MalformedAnswer";

  constructor(members: readonly string[]) {
    super(`The service's answer can't be read: ${members.join(", ") || "no object"}`);
  }
}

/** The checked answer as our own type. */
export function readAnswer<T>(schema: z.ZodMiniType<T>, answer: unknown): T {
  const read = schema.safeParse(answer);
  if (read.success) return read.data;
  throw new MalformedAnswer(read.error.issues.map(({ path }) => path.join(".")).filter(Boolean));
}
