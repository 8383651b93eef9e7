/*
 * Reports no origin, as an installed app has none.
 */
import type { AppOrigin } from "./types";

export const appOrigin = undefined as AppOrigin;
