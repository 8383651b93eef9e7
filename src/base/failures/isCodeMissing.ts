import { fieldsOf } from "../answers/fieldsOf";

/** A part of the app that is fetched when it is needed has not come: nothing of it has run. */
export const isCodeMissing = (error: unknown): boolean =>
  fieldsOf(error).name === "AsyncRequireError";
