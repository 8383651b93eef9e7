/*
 * Moves the browser's focus as layers change, reading it fresh from `document.activeElement` and
 * storing nothing. `giveBack` and `focusTitle` act only if the focus is on nothing usable, and
 * `giveBackField` goes through `giveBack` before it silences Enter.
 */
import type { LayerFocus } from "./layerFocus.types";

const TEXT_FIELDS = "input:not([type=checkbox], [type=file]), textarea";

/**
 * The body counts as covered because the browser reports it as active when nothing has the focus.
 */
const isCovered = (element: Element | null) =>
  !element?.isConnected || element === document.body || element.closest("[inert]") !== null;

// Safari before 17.4 can't check the visibility.
const isInView = (element: Element) => (element.checkVisibility?.() ?? true) && !isCovered(element);

const ignoreEnter = (event: KeyboardEvent) => {
  if (event.key === "Enter") event.preventDefault();
};

/** Until the user edits or leaves the field. Otherwise, Enter after the passcode would press the form's main button. */
function ignoreEnterAtFirst(field: HTMLElement): void {
  // Every call passes the same function, so silencing a field twice still adds one listener.
  field.addEventListener("keydown", ignoreEnter);
  const stop = () => field.removeEventListener("keydown", ignoreEnter);
  for (const event of ["input", "blur"]) field.addEventListener(event, stop, { once: true });
}

export const layerFocus: LayerFocus = {
  current: () => (document.activeElement as HTMLElement | null) ?? undefined,
  enter: (layer) => {
    const element = layer as unknown as HTMLElement | null;
    // A field in the layer may already have the focus.
    if (!element?.contains(document.activeElement)) element?.focus({ preventScroll: true });
  },
  giveBack: (to) => {
    if (!isCovered(document.activeElement)) return true;
    const element = to as HTMLElement | undefined;
    if (!element || isCovered(element)) return false;
    element.focus({ preventScroll: true });
    // A disabled or hidden element ignores `focus()` without an error, so this checks whether it
    // worked.
    return document.activeElement === element;
  },
  giveBackField: (to) => {
    const element = to as HTMLElement | undefined;
    if (!element?.matches(TEXT_FIELDS) || !layerFocus.giveBack(element)) return false;
    ignoreEnterAtFirst(element);
    return true;
  },
  focusTitle: () => {
    if (!isCovered(document.activeElement)) return;
    const headings = document.querySelectorAll<HTMLElement>("[role=main] [role=heading]");
    const title = [...headings].find(isInView);
    if (!title) return;
    // A heading can't take the focus without a tab index, and -1 keeps it out of the Tab order.
    title.tabIndex = -1;
    title.focus({ preventScroll: true });
  },
};
