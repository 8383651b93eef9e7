// Deriving all keys of an account, and the key of a cloud backup, for the first time after startup, when no code is
// compiled and no table computed yet. The user can press buttons meanwhile, so no single step may block the page for
// long.
import type { Browser } from "playwright-core";
import { startLocalNetwork } from "../../localnet/network";
import { pageScript } from "../pageScript";
import { type Bench, type Measurement, median } from "./measurement";

const DERIVE_SCRIPT = `
  import { deriveOtherAssetsKeys } from "./src/otherassets/keys/keySet";
  import { deriveKeyJs } from "./src/settings/backup/backupFormat";
  const paths = ["m/44'/60'/0'/0/0", "m/44'/195'/0'/0/0"];
  const works = {
    account: () => deriveOtherAssetsKeys("abandon ".repeat(11) + "about", paths, "MAIN_NET"),
    backup: () => deriveKeyJs("right-2718", new Uint8Array(32), 600_000),
  };
  window.derive = async (work) => {
    let longest = 0;
    const observer = new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) longest = Math.max(longest, duration);
    });
    observer.observe({ type: "longtask" });
    const start = performance.now();
    await works[work]();
    const total = performance.now() - start;
    await new Promise((resolve) => setTimeout(resolve, 100));
    return { total, longest };
  };`;

type Work = { work: "account" | "backup"; name: string; times: number; goal?: string };

async function measure(
  browser: Browser,
  origin: string,
  { work, name, times, goal }: Work,
): Promise<Measurement[]> {
  const content = await pageScript(DERIVE_SCRIPT);
  const rounds: { total: number; longest: number }[] = [];
  for (let round = 0; round < times; round += 1) {
    const page = await browser.newPage();
    await page.goto(`${origin}/net/app-data/ads/data.json`);
    await page.addScriptTag({ content });
    rounds.push(await page.evaluate(`derive("${work}")`));
    await page.close();
  }
  const valueOf = (metric: "total" | "longest") =>
    `${median(rounds.map((round) => round[metric])).toFixed(0)} ms`;
  return [
    { name, value: valueOf("total"), goal },
    { name: "Its longest piece at a stretch", value: valueOf("longest"), goal: "at most 100 ms" },
  ];
}

export const bench: Bench = async ({ browser }) => {
  // Browsers only offer their own key derivation to pages from a server.
  const network = await startLocalNetwork();
  const measureWork = (work: Work) => measure(browser, network.origin, work);
  const measurements = [
    ...(await measureWork({
      work: "account",
      name: "All keys of an account",
      times: 11,
      goal: "at most 150 ms",
    })),
    ...(await measureWork({ work: "backup", name: "The key of a cloud backup", times: 3 })),
  ];
  await network.close();
  return measurements;
};
