import type { Clipboard } from "./types";

// Browsers refuse to write to the clipboard if the page has no focus, and some also require a recent click or key
// press. If clearing fails, it's retried on these events. They reach the window after the page's own handlers, so text
// copied by the same click isn't cleared.
const RETRY_EVENTS = ["focus", "click", "keyup"] as const;
let isClearPending = false;

const clear = () => void write("");

function setClearPending(clearing: boolean) {
  isClearPending = clearing;
  for (const eventName of RETRY_EVENTS) {
    if (clearing) window.addEventListener(eventName, clear);
    else window.removeEventListener(eventName, clear);
  }
}

async function write(text: string): Promise<void> {
  const wasClearPending = isClearPending;
  setClearPending(false);
  try {
    await navigator.clipboard.writeText(text);
  } catch (error) {
    if (text === "" || wasClearPending) setClearPending(true);
    if (text !== "") throw error;
  }
}

// Declared as `Clipboard` so that callers can pass the same arguments as on a phone.
export const clipboard: Clipboard = {
  write,
  read: () => navigator.clipboard.readText(),
};
