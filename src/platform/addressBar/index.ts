/*
 * Keeps the path at "/" and ignores any path it is given.
 */
import type { AddressBar } from "./types";

export const addressBar = {
  path: () => "/",
  show: (_path: string) => undefined,
} satisfies AddressBar;
