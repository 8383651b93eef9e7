import type { Clipboard } from "./types";

// Browsers refuse a page without focus, some also one that was not just pressed. These events come after
// the page's own handlers, so that a copy made by the same press is not wiped.
const CHANCES = ["focus", "click", "keyup"] as const;
let owed = false;

const clear = () => void write("");

function owe(clearing: boolean) {
  owed = clearing;
  for (const chance of CHANCES) {
    if (clearing) window.addEventListener(chance, clear);
    else window.removeEventListener(chance, clear);
  }
}

async function write(text: string): Promise<void> {
  const wasOwed = owed;
  owe(false);
  try {
    await navigator.clipboard.writeText(text);
  } catch (error) {
    if (text === "" || wasOwed) owe(true);
    if (text !== "") throw error;
  }
}

// Typed by the contract: what the phone takes, callers may pass here too.
export const clipboard: Clipboard = {
  write,
  read: () => navigator.clipboard.readText(),
};
