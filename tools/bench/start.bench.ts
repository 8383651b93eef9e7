// The start of the app against a bare shell on the same stack, in turns, so that both meet the same machine.
import { gzipSync } from "node:zlib";
import type { Browser, Response } from "playwright-core";
import { PHONE } from "../../e2e/scene";
import { type AppServer, builtApp } from "../../localnet/app";
import { startLocalNetwork } from "../../localnet/network";
import { buildApp } from "../appBuild";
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
  const scripts: Response[] = [];
  page.on("response", (response) => {
    if (response.request().resourceType() === "script") scripts.push(response);
  });
  await page.addInitScript(watchStart(text));
  await page.goto(network.origin);
  const ready = page.locator("html[data-ready-after]");
  await ready.waitFor({ state: "attached" });
  const ms = Number(await ready.getAttribute("data-ready-after"));
  // The code of the next screen is on its way by then.
  const loaded = await page.evaluate<string[]>(`performance.getEntriesByType("resource")
    .filter(({ responseEnd }) => responseEnd <= ${ms}).map(({ name }) => name)`);
  const needed = scripts.filter((script) => loaded.includes(script.url()));
  const packed = await Promise.all(
    needed.map(async (script) => gzipSync(await script.body()).length),
  );
  await page.close();
  await network.close();
  return { ms, kilobytes: packed.reduce((sum, length) => sum + length, 0) / 1024 };
}

export const bench: Bench = async ({ browser, app }) => {
  await buildApp("web", {}, SHELL);
  const shell = builtApp(`${SHELL}/dist/web`);
  const shellTimes: number[] = [];
  const appTimes: number[] = [];
  let kilobytes = 0;
  for (let round = 0; round < ROUNDS; round += 1) {
    shellTimes.push((await startOnce(browser, shell, "Ready")).ms);
    const start = await startOnce(browser, app, "Quantum-Resistant");
    appTimes.push(start.ms);
    kilobytes = start.kilobytes;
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
      value: `${kilobytes.toFixed(0)} KB gzip`,
      goal: "at most 450 KB",
    },
  ];
};
