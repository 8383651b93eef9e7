// npm run journeys -- [part of a name]
import { runJourneys } from "../e2e/runJourneys";
import { builtApp } from "../localnet/app";
import { buildWebWhenChanged, WEB_APP } from "./appBuild";
import { openChromium } from "./chromium";

async function main() {
  await buildWebWhenChanged();
  const browser = await openChromium();
  const result = await runJourneys({ browser, app: builtApp(WEB_APP), filter: process.argv[2] });
  await browser.close();
  console.log(`${result.passed} passed, ${result.failed} failed`);
  if (result.failed > 0 || result.passed === 0) process.exitCode = 1;
}

void main();
