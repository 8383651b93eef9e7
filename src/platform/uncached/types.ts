/** The options that `fetch` needs so that responses are neither read from a cache nor saved in one. */
export type Uncached = Pick<RequestInit, "cache">;
