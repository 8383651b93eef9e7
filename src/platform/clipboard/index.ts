import { requireOptionalNativeModule } from "expo";
import { getStringAsync, setStringAsync } from "expo-clipboard";
import type { Clipboard } from "./types";

const sensitiveClipboard = requireOptionalNativeModule<{ setString(text: string): Promise<void> }>(
  "SensitiveClipboard",
);

export const clipboard = {
  write: async (text, { sensitive = false } = {}) => {
    if (sensitive && sensitiveClipboard) await sensitiveClipboard.setString(text);
    else await setStringAsync(text);
  },
  read: () => getStringAsync(),
} satisfies Clipboard;
