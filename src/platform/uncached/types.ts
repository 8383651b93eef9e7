/** What `fetch` must be told so that no answer comes out of a cache or stays in one. */
export type Uncached = Pick<RequestInit, "cache">;
