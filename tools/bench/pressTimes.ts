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
      const note = ({ timeStamp }) => (start ??= timeStamp);
      for (const name of ["pointerdown", "keydown"]) addEventListener(name, note, { capture: true, once: true });
      const patience = performance.now() + 20_000;
      this.shown = new Promise((resolve, reject) => {
        const look = () => {
          if (start !== undefined && (!text || isShown(text))) {
            requestAnimationFrame((now) => resolve(now - start));
          } else if (performance.now() > patience) {
            reject(new Error("No " + text + " at " + location + ": " + document.body.innerText));
          } else requestAnimationFrame(look);
        };
        requestAnimationFrame(look);
      });
    },
    async end() {
      const whole = await this.shown;
      // The browser tells of an event some time after its picture.
      await new Promise((resolve) => setTimeout(resolve, 600));
      const answer = Math.max(0, ...events.filter((one) => one.interactionId).map((one) => one.duration));
      return { answer, whole };
    },
  };`;

/** In ms. */
export type PressTime = {
  /** Until the next frame, as browsers measure "interaction to next paint". 0 if it takes less than 16 ms. */
  answer: number;
  /** Until the first frame with the expected text. */
  whole: number;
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
