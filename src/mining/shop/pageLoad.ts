// How the state changes when the shop's page starts, finishes, or fails to load.
import type { ShopStep } from "./shopState";

/**
 * Also runs for the web view's own load events, so one page load can raise `loadTurn` more than
 * once.
 */
export function startLoad(step: ShopStep) {
  step.change({
    isPageReady: false,
    hasLoadFailed: false,
    isLoading: true,
    hasError: false,
    loadTurn: step.state.loadTurn + 1,
  });
}

/**
 * With `recreate` set to false, the web view is kept and only gets the new URL, unless its render
 * process was lost.
 */
export function loadPage(step: ShopStep, url: string, recreate = true) {
  const { page, isRenderLost } = step.state;
  const instance = page.instance + (recreate || isRenderLost ? 1 : 0);
  step.change({
    reloadsOnReturn: false,
    isRenderLost: false,
    lastUrl: url,
    page: { url, instance },
  });
  startLoad(step);
}

export function endLoad(step: ShopStep) {
  const { hasLoadFailed, isRenderLost, reloadsOnReturn } = step.state;
  // A load can also end after it has failed. The page then isn't marked as ready, and the reload
  // on return stays due.
  step.change({
    isPageReady: !hasLoadFailed && !isRenderLost,
    reloadsOnReturn: hasLoadFailed && reloadsOnReturn,
    isLoading: false,
  });
}

export function failPage(step: ShopStep) {
  step.change({
    isPageReady: false,
    hasLoadFailed: true,
    reloadsOnReturn: true,
    isLoading: false,
    hasError: true,
  });
}
