// The start of the app against a bare shell on the same stack, in turns, so that both meet the same machine.
import type { Browser } from "playwright-core";
import { PHONE } from "../../e2e/scene";
import { type AppServer, builtApp } from "../../localnet/app";
import { startLocalNetwork } from "../../localnet/network";
import { buildApp } from "../appBuild";
import { MOST_START_KILOBYTES, startSize } from "../startSize";
import { type Bench, median } from "./figure";

const ROUNDS = 11;
const SHELL = "tools/bench/shell";

/** Ends the splash's fixed hold at once, and notes when the text stands on the page. */
const watchStart = (text: string) => `
  const later = window.setTimeout;
  window.setTimeout = (run, ms, ...rest) => later(run, ms === 4500 ? 0 : ms, ...rest);
  const look = () => {
    if (document.getElementById("root")?.textContent.includes("${text}")) {
      document.documentElement.dataset.readyAfter = performance.now();
    } else requestAnimationFrame(look);
  };
  look();`;

async function startOnce(browser: Browser, app: AppServer, text: string) {
  const network = await startLocalNetwork({ app });
  const page = await browser.newPage({ viewport: PHONE });
  await page.addInitScript(watchStart(text));
  await page.goto(network.origin);
  const ready = page.locator("html[data-ready-after]");
  await ready.waitFor({ state: "attached" });
  const ms = Number(await ready.getAttribute("data-ready-after"));
  await page.close();
  await network.close();
  return ms;
}

export const bench: Bench = async ({ browser, app }) => {
  await buildApp("web", {}, SHELL);
  const shell = builtApp(`${SHELL}/dist/web`);
  const shellTimes: number[] = [];
  const appTimes: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    shellTimes.push(await startOnce(browser, shell, "Ready"));
    appTimes.push(await startOnce(browser, app, "Quantum-Resistant"));
  }
  const [bare, whole] = [median(shellTimes), median(appTimes)];
  return [
    { name: "Start of a bare shell", value: `${bare.toFixed(0)} ms` },
    {
      name: "Start of the app, its splash's hold apart",
      value: `${whole.toFixed(0)} ms, ${(whole / bare).toFixed(2)} times the shell's`,
      goal: "at most 1.5 times",
    },
    {
      name: "JavaScript before the first screen",
      value: `${startSize().toFixed(0)} KB gzip`,
      goal: `at most ${MOST_START_KILOBYTES} KB`,
    },
  ];
};
