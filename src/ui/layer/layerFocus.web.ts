import type { LayerFocus } from "./layerFocus.types";

const isCovered = (element: Element | null) =>
  !element?.isConnected || element === document.body || element.closest("[inert]") !== null;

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
    return true;
  },
};
