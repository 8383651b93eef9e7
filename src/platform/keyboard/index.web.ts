import type { OnScreenKeyboard } from "./types";

/** The browser's own bars also appear and disappear, but they're smaller than any keyboard. */
const MIN_KEYBOARD_HEIGHT = 100;
/**
 * If less of the page remains, as on a phone that's on its side, a form's header and button would leave no room for the
 * field. Then it's better to let the browser move the page up.
 */
const MIN_PAGE_HEIGHT = 240;

type Listener = Parameters<OnScreenKeyboard["onCoverChange"]>[0];
const listeners = new Set<Listener>();

const focusedField = () => {
  const element = document.activeElement;
  return element?.matches("input, textarea") ? element : undefined;
};

/**
 * Safari lays the keyboard over the page, and moves the page up to show the field. This ends the page above the
 * keyboard and moves it back. Other browsers on phones do that by themselves.
 */
function fitPage(visible: VisualViewport): void {
  const { style, clientHeight } = document.documentElement;
  const field = focusedField();
  const height = Math.floor(visible.height);
  const isCovered =
    field !== undefined &&
    clientHeight - height >= MIN_KEYBOARD_HEIGHT &&
    height >= MIN_PAGE_HEIGHT &&
    // When the user has zoomed in, the visible part is smaller even without a keyboard.
    visible.scale <= 1;
  const pageHeight = isCovered ? `${height}px` : "";
  if (style.height !== pageHeight) {
    style.height = pageHeight;
    if (isCovered) field.scrollIntoView({ block: "nearest" });
    for (const report of listeners) report(isCovered ? { height: 0, top: height } : undefined);
  }
  if (isCovered) window.scrollTo(0, 0);
}

/**
 * Safari zooms in on fields with a font below 16 px, and the page stays that way. This prevents it, but users can still
 * zoom in themselves. In other browsers, they couldn't anymore.
 */
function preventFieldZoom(): void {
  if (!CSS.supports("-webkit-touch-callout", "none")) return;
  const viewport = document.querySelector<HTMLMetaElement>("meta[name=viewport]");
  if (viewport) viewport.content += ", maximum-scale=1";
}

export const onScreenKeyboard = {
  adaptPage: () => {
    preventFieldZoom();
    const visible = window.visualViewport;
    if (!visible) return;
    const fit = () => fitPage(visible);
    visible.addEventListener("resize", fit);
    visible.addEventListener("scroll", fit);
    // Safari doesn't always report that the keyboard has closed. A tap on a button also moves the focus, so this waits
    // for the end of the tap. Otherwise, the button could move away before it's pressed.
    const fitAfterTap = () => void setTimeout(fit);
    document.addEventListener("focusin", fitAfterTap);
    document.addEventListener("focusout", fitAfterTap);
  },
  onCoverChange: (listener) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
} satisfies OnScreenKeyboard;
