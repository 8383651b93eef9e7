import type { Clipboard } from "./types";

// Browsers refuse a page without focus, some also one that was not just pressed. These events come after
// the page's own handlers, so that a copy made by the same press is not wiped.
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

// Typed by the contract: what the phone takes, callers may pass here too.
export const clipboard: Clipboard = {
  write,
  read: () => navigator.clipboard.readText(),
};
