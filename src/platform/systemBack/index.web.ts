import type { SystemBack } from "./types";

const listeners: (() => boolean)[] = [];

const goBack = (): boolean => [...listeners].reverse().some((listener) => listener());

/** On a phone, too, the first step back only closes the keyboard. What a field in a dialog holds is given up. */
function leaveField(): boolean {
  const element = document.activeElement as HTMLElement | null;
  if (!element?.matches("input, textarea") || element.closest("[role=dialog]")) return false;
  element.blur();
  return true;
}

function onKey(event: KeyboardEvent) {
  // Escape while composing a character ends only the composition.
  if (event.key !== "Escape" || event.isComposing || event.defaultPrevented) return;
  if (leaveField() || goBack()) event.preventDefault();
}

// The back button takes the browser to the entry before in its history, whether we like it or not. So the page
// keeps one entry more than it needs. When the user leaves that one, a listener may deal with it, and the page
// steps forward again; when none does, the browser goes on to wherever the user came from.
let step = 0;

const write = (write: "pushState" | "replaceState") =>
  history[write]({ ...(history.state as object | null), step }, "");

const stepOf = (state: unknown) => (state as { step?: number } | null)?.step;

function onEntry({ state }: PopStateEvent) {
  const before = step;
  const now = stepOf(state);
  // A link that was put behind "#" makes an entry of its own.
  step = now ?? before + 1;
  if (now === undefined) write("replaceState");
  else if (now < before) history.go(goBack() ? before - now : -1);
}

/** Browsers pass over entries that a page adds by itself, so this one comes with a press of the user's. */
function onPress() {
  if (step > 0) return;
  step = 1;
  write("pushState");
}

/**
 * For a frame that goes and has had steps of its own: the browser keeps them, and the back button would do nothing for as
 * many presses. From an entry above them it works at once.
 */
export function addHistoryStep(): void {
  if (listeners.length === 0) return;
  step += 1;
  write("pushState");
}

/** Text fields keep their keys to themselves, so Escape has to be heard on its way to them. */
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
    // An entry of its own, so that the same function may listen twice.
    const entry = () => listener();
    if (listeners.push(entry) === 1) listenToBrowser();
    return () => {
      const index = listeners.indexOf(entry);
      if (index >= 0) listeners.splice(index, 1);
      if (listeners.length === 0) stopListening();
    };
  },
} satisfies SystemBack;
