/** Whether code that is fetched late could not be had. The build gives such failures their name. */
export const isMissingPart = (error: unknown): boolean =>
  error instanceof Error && error.name === "MissingPart";
