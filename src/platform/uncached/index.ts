import type { Uncached } from "./types";

// The system goes by the request's "Cache-Control: no-store". Asked for the same by `cache`, React Native's fetch
// would add a parameter of its own to the address.
export const uncached = {} satisfies Uncached;
