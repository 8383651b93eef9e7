// Runs axe-core on a page to find accessibility problems.
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import type { AxeResults } from "axe-core";
import type { Page } from "playwright-core";

const AXE = createRequire(__filename).resolve("axe-core/axe.min.js");

declare const axe: { run(): Promise<AxeResults> };

/** One line per finding, most severe first, each followed by up to three of the elements. */
export async function accessibilityFindings(page: Page): Promise<string[]> {
  // The page's policy blocks script tags added to it, but not code that Playwright evaluates.
  await page.evaluate(readFileSync(AXE, "utf8"));
  const { violations } = await page.evaluate(() => axe.run());
  const SEVERITIES = ["critical", "serious", "moderate", "minor"];
  const rank = (impact: unknown) => SEVERITIES.indexOf(String(impact));
  return violations
    .toSorted((one, other) => rank(one.impact) - rank(other.impact))
    .flatMap(({ id, impact, help, nodes }) => [
      `  ${impact}: ${help} (${id}), on ${nodes.length} element(s)`,
      ...nodes.slice(0, 3).map(({ html }) => `    ${html.slice(0, 200)}`),
    ]);
}
