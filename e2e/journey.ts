import type { Scene, View } from "./scene";

export type Journey = {
  name: string;
  walk: (scene: Scene) => Promise<void>;
  /** For journeys that need a different window than the usual phone's. */
  view?: View;
};

export const journeys: Journey[] = [];

/**
 * An end-to-end test that uses the running app in a real browser, against a local network of its own. It fails if a
 * step can't be taken, or if any of its pages reports an uncaught error.
 */
export function journey(name: string, walk: Journey["walk"], view?: View) {
  journeys.push({ name, walk, view });
}
