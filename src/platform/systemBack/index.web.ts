import type { SystemBack } from "./types";

const listeners: (() => boolean)[] = [];

const goBack = (): boolean => [...listeners].reverse().some((listener) => listener());

/**
 * As on a phone, the first step back only leaves the text field. In a dialog, even the first step goes back, and what
 * the user typed is lost.
 */
function leaveField(): boolean {
  const element = document.activeElement as HTMLElement | null;
  if (!element?.matches("input, textarea") || element.closest("[role=dialog]")) return false;
  element.blur();
  return true;
}

function onKey(event: KeyboardEvent) {
  if (event.key !== "Escape" || event.defaultPrevented) return;
  // While the user is composing a character, Escape only ends the composition. In Safari, it has already ended then,
  // and only the key code tells.
  if (event.isComposing || event.keyCode === 229) return;
  if (leaveField() || goBack()) event.preventDefault();
}

// The back button takes the browser to the previous entry of its history, and pages can't prevent that. So the page
// keeps one extra entry. When the user leaves that entry, a listener can handle it, and the page steps forward again.
// If none does, the browser continues to where the user came from.
let step = 0;

const write = (write: "pushState" | "replaceState") =>
  history[write]({ ...(history.state as object | null), step }, "");

const stepOf = (state: unknown) => (state as { step?: number } | null)?.step;

function onEntry({ state }: PopStateEvent) {
  const before = step;
  const now = stepOf(state);
  // A link to "#..." adds a history entry of its own, without a `step`.
  step = now ?? before + 1;
  if (now === undefined) write("replaceState");
  else if (now < before) history.go(goBack() ? before - now : -1);
}

/** Browsers skip history entries that a page adds by itself, so this one is added when the user clicks. */
function onPress() {
  if (step > 0) return;
  step = 1;
  write("pushState");
}

/**
 * Call this when a frame is removed after navigating. The browser keeps the frame's history entries, and the back
 * button would do nothing until the user is past them. With a new entry on top, it works immediately.
 */
export function addHistoryStep(): void {
  if (listeners.length === 0) return;
  step += 1;
  write("pushState");
}

/** Text fields stop key events from propagating, so Escape must be caught before it reaches them. */
const CAPTURE = { capture: true };

function listenToBrowser() {
  step = stepOf(history.state) ?? 0;
  write("replaceState");
  window.addEventListener("keydown", onKey, CAPTURE);
  window.addEventListener("popstate", onEntry);
  window.addEventListener("click", onPress, true);
}

function stopListening() {
  window.removeEventListener("keydown", onKey, CAPTURE);
  window.removeEventListener("popstate", onEntry);
  window.removeEventListener("click", onPress, true);
}

export const systemBack = {
  onBack: (listener) => {
    // A new function each time, so that the same listener can be added twice.
    const entry = () => listener();
    if (listeners.push(entry) === 1) listenToBrowser();
    return () => {
      const index = listeners.indexOf(entry);
      if (index >= 0) listeners.splice(index, 1);
      if (listeners.length === 0) stopListening();
    };
  },
} satisfies SystemBack;
