import type { Page } from "playwright-core";

const WATCH_PRESSES_SCRIPT = `
  const events = [];
  new PerformanceObserver((list) => events.push(...list.getEntries())).observe({
    type: "event",
    durationThreshold: 16,
  });
  const isShown = (text) => {
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const { data, parentElement } = texts.currentNode;
      if (data === text && parentElement.checkVisibility()) return true;
    }
    return false;
  };
  window.pressTimes = {
    begin(text) {
      events.length = 0;
      let start;
      const recordStart = ({ timeStamp }) => (start ??= timeStamp);
      for (const name of ["pointerdown", "keydown"]) addEventListener(name, recordStart, { capture: true, once: true });
      const deadline = performance.now() + 20_000;
      this.shown = new Promise((resolve, reject) => {
        const check = () => {
          if (start !== undefined && (!text || isShown(text))) {
            requestAnimationFrame((now) => resolve(now - start));
          } else if (performance.now() > deadline) {
            reject(new Error('"' + text + '" never showed at ' + location + ": " + document.body.innerText));
          } else requestAnimationFrame(check);
        };
        requestAnimationFrame(check);
      });
    },
    async end() {
      const content = await this.shown;
      // The browser reports an event some time after the frame that shows its effect.
      await new Promise((resolve) => setTimeout(resolve, 600));
      const paint = Math.max(0, ...events.filter((one) => one.interactionId).map((one) => one.duration));
      return { paint, content };
    },
  };`;

/** In ms. */
export type PressTime = {
  /** Until the next frame, as browsers measure "interaction to next paint". 0 if it takes less than 16 ms. */
  paint: number;
  /** Until the first frame with the expected text. */
  content: number;
};

/** Call this before the page loads. */
export const watchPresses = (page: Page) => page.addInitScript(WATCH_PRESSES_SCRIPT);

/** Times one press of the mouse or a key, until `text` shows. Only the press may make that text appear. */
export async function timePress(
  page: Page,
  press: () => Promise<unknown>,
  text = "",
): Promise<PressTime> {
  await page.evaluate(`pressTimes.begin(${JSON.stringify(text)})`);
  await press();
  return page.evaluate<PressTime>("pressTimes.end()");
}
