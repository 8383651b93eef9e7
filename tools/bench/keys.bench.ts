// Deriving an account's keys on the other chains, and the key of a cloud backup, right after startup, before any code
// is compiled or any table computed. The user can press buttons meanwhile, so no single step may block the page for
// long.
import type { Browser } from "playwright-core";
import { startLocalNetwork } from "../../localnet/network";
import { pageScript } from "../pageScript";
import { type Bench, type Measurement, median } from "./measurement";

const DERIVE_SCRIPT = `
  import { deriveOtherAssetsKeys } from "./src/otherassets/keys/keySet";
  import { deriveKeyJs } from "./src/settings/backup/backupFormat";
  const paths = ["m/44'/60'/0'/0/0", "m/44'/195'/0'/0/0"];
  const derivations = {
    account: () => deriveOtherAssetsKeys("abandon ".repeat(11) + "about", paths, "MAIN_NET"),
    backup: () => deriveKeyJs("right-2718", new Uint8Array(32), 600_000),
  };
  window.derive = async (keys) => {
    let longest = 0;
    const observer = new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) longest = Math.max(longest, duration);
    });
    observer.observe({ type: "longtask" });
    const start = performance.now();
    await derivations[keys]();
    const total = performance.now() - start;
    await new Promise((resolve) => setTimeout(resolve, 100));
    return { total, longest };
  };`;

type Derivation = { keys: "account" | "backup"; name: string; rounds: number; goal?: string };

async function measure(
  browser: Browser,
  origin: string,
  { keys, name, rounds, goal }: Derivation,
): Promise<Measurement[]> {
  const content = await pageScript(DERIVE_SCRIPT);
  const times: { total: number; longest: number }[] = [];
  for (let round = 0; round < rounds; round += 1) {
    const page = await browser.newPage();
    await page.goto(`${origin}/net/app-data/ads/data.json`);
    await page.addScriptTag({ content });
    times.push(await page.evaluate(`derive("${keys}")`));
    await page.close();
  }
  const valueOf = (metric: "total" | "longest") =>
    `${median(times.map((time) => time[metric])).toFixed(0)} ms`;
  return [
    { name, value: valueOf("total"), goal },
    {
      name: `${name}: longest time that the page is blocked`,
      value: valueOf("longest"),
      goal: "at most 100 ms",
    },
  ];
}

export const bench: Bench = async ({ browser }) => {
  // Browsers offer their own key derivation only to secure pages, such as those on localhost.
  const network = await startLocalNetwork();
  const measureKeys = (derivation: Derivation) => measure(browser, network.origin, derivation);
  const measurements = [
    ...(await measureKeys({
      keys: "account",
      name: "An account's keys on the other chains",
      rounds: 11,
      goal: "at most 150 ms",
    })),
    ...(await measureKeys({ keys: "backup", name: "The key of a cloud backup", rounds: 3 })),
  ];
  await network.close();
  return measurements;
};
