// Measures the app in the browser: each file "bench/<subject>.bench.ts" brings its figures. It fails nothing.
import { readdirSync } from "node:fs";
import path from "node:path";
import { builtApp } from "../localnet/app";
import { buildWebWhenChanged, WEB_APP } from "./appBuild";
import type { Bench } from "./bench/figure";
import { openChromium } from "./chromium";

async function main() {
  await buildWebWhenChanged();
  const browser = await openChromium();
  const app = builtApp(WEB_APP);
  for (const file of readdirSync("tools/bench").filter((name) => name.endsWith(".bench.ts"))) {
    const { bench } = (await import(path.resolve("tools/bench", file))) as { bench: Bench };
    for (const { name, value, goal } of await bench({ browser, app })) {
      console.log(`${name}: ${value}${goal ? ` (goal: ${goal})` : ""}`);
    }
  }
  await browser.close();
}

void main();
