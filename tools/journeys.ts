// npm run journeys -- [part of a name] [--seed n]: with a seed, makes payments over unreliable services instead
import { parseArgs } from "node:util";
import { runJourneys } from "../e2e/runJourneys";
import { builtApp } from "../localnet/app";
import { buildWebIfChanged, WEB_APP } from "./appBuild";
import { openChromium } from "./chromium";

const { values, positionals } = parseArgs({
  options: { seed: { type: "string" } },
  allowPositionals: true,
});

async function main() {
  await buildWebIfChanged();
  const browser = await openChromium();
  const result = await runJourneys({
    browser,
    app: builtApp(WEB_APP),
    filter: positionals[0],
    seed: values.seed === undefined ? undefined : Number(values.seed),
  });
  await browser.close();
  console.log(`${result.passed} passed, ${result.failed} failed`);
  // Exit even if a journey left something open.
  process.exit(result.failed > 0 || result.passed === 0 ? 1 : 0);
}

void main();
