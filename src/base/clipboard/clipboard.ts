import { clipboard } from "@/platform/clipboard";

const CLEAR_DELAY_MS = 30_000;
let clearTimer: ReturnType<typeof setTimeout> | undefined;

/** `isSensitive` keeps the text out of the system's previews. */
export const clipboardCopy = (text: string, isSensitive = false): Promise<void> =>
  clipboard.write(text, { sensitive: isSensitive });

/** For secrets: the clipboard is cleared 30 s after the last one was copied. */
export async function clipboardCopySensitive(text: string): Promise<void> {
  await clipboardCopy(text, true);
  clearTimeout(clearTimer);
  clearTimer = setTimeout(() => {
    clipboard.write("").catch(() => undefined);
  }, CLEAR_DELAY_MS);
}

export async function clipboardPaste(): Promise<string> {
  try {
    return await clipboard.read();
  } catch (error) {
    console.error("Error getting clipboard content:", error);
    return "";
  }
}
