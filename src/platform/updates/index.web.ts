import type { Updates } from "./types";

// A page gets its newest code with each load.
export const updates = {
  read: () => ({ channel: "production", pending: false }),
  onChange: () => () => undefined,
  reload: async () => location.reload(),
} satisfies Updates;
