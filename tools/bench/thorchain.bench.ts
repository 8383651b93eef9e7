// Processing a poll of Thorchain orders with many of them on the device, and the time from the relay's response to an
// order's summary.
import { pageScript } from "../pageScript";
import { type Bench, median } from "./measurement";
import { summaryScript } from "./summaryScript";
import { openSavedWallet } from "./openSavedWallet";

const ROUNDS = 7;
const CACHED = 1000;
const LISTED = 50;

const POLL_SCRIPT = `
  import { useThorchainOrderCacheStore as cache } from "./src/swap/thorchain/relay/useThorchainOrderCacheStore";
  window.timeToPoll = (cached, listed, rounds) => {
    const orderOf = (index, seconds) => ({
      id: "order" + index,
      kind: "tovi_buy",
      status: "swap_pending",
      coin_chain: "bitcoin",
      coin: { symbol: "BTC", decimals: 8 },
      remaining_seconds: seconds,
      terms: { amount_in: "51000", fee_lines: [{ kind: "nvt", asset: "tovi", amount: "20" }] },
      legs: { nvt: { id: "leg" + index }, thorchain: [{ id: "try" + index, deposit_tx_hash: "tx" + index }] },
    });
    const ordersOf = (count, seconds) => Array.from({ length: count }, (_, index) => orderOf(index, seconds));
    cache.getState().upsertMany("MAIN_NET", ordersOf(cached, 900));
    let changes = 0;
    cache.subscribe(() => (changes += 1));
    const times = [];
    for (let round = 0; round < rounds; round += 1) {
      const orders = ordersOf(listed, 900 - round);
      const start = performance.now();
      cache.getState().upsertMany("MAIN_NET", orders);
      times.push(performance.now() - start);
    }
    if (changes > 0) throw new Error("The store changed although nothing was new");
    return times;
  };`;

export const bench: Bench = async (stage) => {
  const { network, account, page, close } = await openSavedWallet(stage);
  await page.goto("/otherAssetsSwapHistory");
  const ownerOf = () =>
    network.control
      .calls({ path: "/swap/history" })
      .map(({ query }) => query.recipient ?? "")
      .find((address) => address.startsWith("0x"));
  while (!ownerOf()) await page.waitForTimeout(100);
  const { shortAddress } = account;
  const made = await network.control.thorchain.create({ owner: ownerOf()!, account: shortAddress });
  const { id } = made as { id: string };
  await page.goto("/");
  const banner = `[...document.querySelectorAll("button")].find(({ textContent }) => textContent.startsWith("View Details"))`;
  const summaries: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    await page.getByRole("button", { name: /^View Details/ }).waitFor();
    summaries.push(await page.evaluate<number>(summaryScript(banner, id)));
    await page.getByRole("button", { name: "Back", exact: true }).click();
    await page.waitForTimeout(500);
  }
  await page.goto("/net/app-data/ads/data.json");
  await page.addScriptTag({ content: await pageScript(POLL_SCRIPT) });
  const polls = await page.evaluate<number[]>(`timeToPoll(${CACHED}, ${LISTED}, ${ROUNDS})`);
  await close();
  return [
    {
      name: "From the relay's response to the summary of a Thorchain order",
      value: `${summaries[0]?.toFixed(0)} ms at first, then ${median(summaries).toFixed(0)} ms`,
      goal: "below 100 ms",
    },
    {
      name: `A poll that brings nothing new, with ${CACHED} Thorchain orders on the device`,
      value: `${polls[0]?.toFixed(1)} ms at first, then ${median(polls).toFixed(1)} ms`,
      goal: "below 10 ms",
    },
  ];
};
