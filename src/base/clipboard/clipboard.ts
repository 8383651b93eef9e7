import { clipboard } from "@/platform/clipboard";

const CLEAR_AFTER_MS = 30_000;
let clearing: ReturnType<typeof setTimeout> | undefined;

/** `isSensitive` keeps the text out of the system's previews. */
export const clipboardCopy = (text: string, isSensitive = false): Promise<void> =>
  clipboard.write(text, { sensitive: isSensitive });

/** For secrets: the clipboard is cleared 30 s after the last of these copies. */
export async function clipboardCopySensitive(text: string): Promise<void> {
  await clipboardCopy(text, true);
  clearTimeout(clearing);
  clearing = setTimeout(() => {
    clipboard.write("").catch(() => undefined);
  }, CLEAR_AFTER_MS);
}

export async function clipboardPaste(): Promise<string> {
  try {
    return await clipboard.read();
  } catch (error) {
    console.error("Error getting clipboard content:", error);
    return "";
  }
}
