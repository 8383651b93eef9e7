import type { Page } from "playwright-core";
import { type AppServer, builtApp } from "../../localnet/app";
import { buildApp } from "../appBuild";

const BASELINE = "tools/bench/baseline";
let baseline: Promise<AppServer> | undefined;

/** A minimal app with the same frameworks as the wallet. */
export const baselineApp = (): Promise<AppServer> =>
  (baseline ??= buildApp("web", {}, BASELINE).then(() => builtApp(`${BASELINE}/dist/web`)));

/** How long the app shows its splash. */
const SPLASH_MS = 4500;
const SHOWN_MARKER = "shown after";

const watchScript = (text: string, holdMs: number, isCovered: boolean) => `
  const setTimer = window.setTimeout;
  window.setTimeout = (run, ms, ...rest) => setTimer(run, ms === ${SPLASH_MS} ? ${holdMs} : ms, ...rest);
  const check = () => {
    const root = document.getElementById("root");
    // Screens are prerendered out of sight. Reading what's visible is slower, so it comes second.
    if (root?.textContent.includes("${text}") && (${isCovered} || root.innerText.includes("${text}"))) {
      console.log("${SHOWN_MARKER}", performance.now());
    } else requestAnimationFrame(check);
  };
  check();`;

/**
 * Milliseconds until the text is on the page, with the splash shown for `holdMs` instead of its usual time. The page
 * reports it by itself, since polling the page from outside would slow down the startup being measured. With
 * `isCovered`, the lock may cover the text.
 */
export async function timeStart(
  page: Page,
  text: string,
  { holdMs = 0, isCovered = false } = {},
): Promise<number> {
  await page.addInitScript(watchScript(text, holdMs, isCovered));
  const shown = page.waitForEvent("console", (line) => line.text().startsWith(SHOWN_MARKER));
  await page.goto("/", { waitUntil: "commit" });
  return Number((await shown).text().slice(SHOWN_MARKER.length));
}
