// Deriving all keys of an account, for the first time after a start: nothing is compiled yet, no table made. The
// interface goes on meanwhile, so no single piece of the work may hold up a press.
import { startLocalNetwork } from "../../localnet/network";
import { pageScript } from "../pageScript";
import { type Bench, median } from "./figure";

const ROUNDS = 11;

const SCRIPT = `
  import { deriveOtherAssetsKeys } from "./src/otherassets/keys/keySet";
  const paths = ["m/44'/60'/0'/0/0", "m/44'/195'/0'/0/0"];
  window.derive = async () => {
    let longest = 0;
    const observer = new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) longest = Math.max(longest, duration);
    });
    observer.observe({ type: "longtask" });
    const start = performance.now();
    await deriveOtherAssetsKeys("abandon ".repeat(11) + "about", paths, "MAIN_NET");
    const total = performance.now() - start;
    await new Promise((resolve) => setTimeout(resolve, 100));
    return { total, longest };
  };`;

export const bench: Bench = async ({ browser }) => {
  const content = await pageScript(SCRIPT);
  // Browsers offer their own key derivation only to pages of a server.
  const network = await startLocalNetwork();
  const rounds: { total: number; longest: number }[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const page = await browser.newPage();
    await page.goto(`${network.origin}/net/app-data/ads/data.json`);
    await page.addScriptTag({ content });
    rounds.push(await page.evaluate("derive()"));
    await page.close();
  }
  await network.close();
  const valueOf = (figure: "total" | "longest") =>
    `${median(rounds.map((round) => round[figure])).toFixed(0)} ms`;
  return [
    { name: "All keys of an account", value: valueOf("total"), goal: "at most 150 ms" },
    { name: "Its longest piece at a stretch", value: valueOf("longest"), goal: "at most 100 ms" },
  ];
};
