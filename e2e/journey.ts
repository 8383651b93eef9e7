import type { Scene, View } from "./scene";

export type Journey = {
  name: string;
  walk: (scene: Scene) => Promise<void>;
  /** Where it needs another window than the usual phone's. */
  view?: View;
};

export const journeys: Journey[] = [];

/**
 * A way through the running app, walked in a real browser against a local network of its own. It fails when
 * a step can't be taken and when any page of it reports an uncaught error.
 */
export function journey(name: string, walk: Journey["walk"], view?: View) {
  journeys.push({ name, walk, view });
}
