// The startup of the app compared with a minimal app on the same stack. They take turns, so that the machine is equally
// busy for both.
import type { Browser } from "playwright-core";
import { pageWithStorage } from "../../e2e/savedState";
import { PHONE } from "../../e2e/scene";
import type { AppServer } from "../../localnet/app";
import { startLocalNetwork } from "../../localnet/network";
import english from "../../src/i18n/en-US/common.json";
import chinese from "../../src/i18n/zh-CN/common.json";
import { MAX_START_KILOBYTES, startSize } from "../startSize";
import { type Bench, median } from "./measurement";
import { baselineApp, timeStart } from "./timeStart";

const ROUNDS = 11;

/** With `lang`, the device has that language saved. */
async function startOnce(browser: Browser, app: AppServer, text: string, lang?: string) {
  const network = await startLocalNetwork({ app });
  const context = await browser.newContext({ viewport: PHONE, baseURL: network.origin });
  const load = async (path = "/") => {
    const opened = await context.newPage();
    await opened.goto(path);
    return opened;
  };
  const settings = JSON.stringify({ state: { lang }, version: 0 });
  const page = await (lang
    ? pageWithStorage({ context, load }, { "app-settings-storage": settings })
    : context.newPage());
  const ms = await timeStart(page, text);
  await context.close();
  await network.close();
  return ms;
}

export const bench: Bench = async ({ browser, app }) => {
  const baseline = await baselineApp();
  const baselineTimes: number[] = [];
  const appTimes: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    baselineTimes.push(await startOnce(browser, baseline, "Ready"));
    appTimes.push(await startOnce(browser, app, "Quantum-Resistant"));
  }
  const languageTimes = { "en-US": [] as number[], "zh-CN": [] as number[] };
  for (let round = 0; round < ROUNDS; round += 1) {
    for (const [lang, { quantumResistantSecurity: text }] of [
      ["en-US", english],
      ["zh-CN", chinese],
    ] as const) {
      languageTimes[lang].push(await startOnce(browser, app, text, lang));
    }
  }
  const chineseRatio = median(languageTimes["zh-CN"]) / median(languageTimes["en-US"]);
  const [baselineMs, appMs] = [median(baselineTimes), median(appTimes)];
  return [
    { name: "Start of a minimal app", value: `${baselineMs.toFixed(0)} ms` },
    {
      name: "Start of the app, not counting the time that it holds its splash",
      value: `${appMs.toFixed(0)} ms, ${(appMs / baselineMs).toFixed(2)} times the minimal app's`,
      goal: "at most 1.5 times",
    },
    {
      name: "Start in Chinese",
      value: `${chineseRatio.toFixed(2)} times the start in English`,
      goal: "at most 1.1 times",
    },
    {
      name: "JavaScript before the first screen",
      value: `${startSize().toFixed(0)} KB gzip`,
      goal: `at most ${MAX_START_KILOBYTES} KB`,
    },
  ];
};
