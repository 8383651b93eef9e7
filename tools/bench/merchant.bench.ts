// The time from opening a merchant's link until the user sees what to pay, and the time to lock an order in a long
// journal before its payment is sent.
import { pageScript } from "../pageScript";
import { type Bench, median } from "./measurement";
import { openSavedWallet } from "./openSavedWallet";

/**
 * Both measurements use this count. It is odd, so the median is a real middle value: with 7 times,
 * `median` takes the sorted one at index 3.
 */
const ROUNDS = 7;
/**
 * Orders saved in the journal before the first lock. They take the indexes 0 to 999, so the orders
 * being timed start at 1000 and never replace a saved one.
 */
const ORDERS = 1000;

/** From receiving the link to the first frame of its review. */
const followLinkScript = (link: string) => `new Promise((resolve) => {
  const start = performance.now();
  location.hash = "link=" + encodeURIComponent(${JSON.stringify(link)});
  const check = () => {
    const label = [...document.querySelectorAll("div")].find((one) => one.textContent === "Pay to");
    if (label?.checkVisibility()) requestAnimationFrame(() => resolve(performance.now() - start));
    else requestAnimationFrame(check);
  };
  check();
})`;

/**
 * Runs as a module, so it hands its function over through `window`. The journal is written to
 * storage before `hydrate`, which makes the store begin with all `count` records. Building and
 * remembering an order stay outside the timed part, which covers only `beginBroadcast`. Index 1000
 * becomes "000000001000", which is also the last group of a well-formed session ID, and the padded
 * round number gives each round its own 64-digit value.
 */
const LOCK_SCRIPT = `
  import { storage } from "./src/base/storage/storage";
  import { createPcQrPaymentStore, PC_QR_JOURNAL_KEY } from "./src/payments/pcQr/journal";
  import { pcQrPaymentKey } from "./src/payments/pcQr/record";
  import { sampleOrder } from "./tools/test/sampleOrder";
  const orderAt = (index) => {
    const id = String(index).padStart(12, "0");
    const sample = sampleOrder({ order: id });
    const sessionId = "0f8fad5b-d9cb-469f-a165-" + id;
    return {
      ...sample,
      session: { ...sample.session, sessionId },
      snapshot: { ...sample.snapshot, sessionId, paymentId: sessionId },
    };
  };
  window.timeToLock = async (count, rounds) => {
    const records = Array.from({ length: count }, (_, index) => orderAt(index));
    const journal = { version: 1, records: Object.fromEntries(records.map((one) => [pcQrPaymentKey(one), one])) };
    await storage.setItem(PC_QR_JOURNAL_KEY, JSON.stringify(journal));
    const store = createPcQrPaymentStore();
    await store.hydrate();
    const times = [];
    for (let round = 0; round < rounds; round += 1) {
      const order = orderAt(count + round);
      await store.remember(order, "token");
      const start = performance.now();
      await store.beginBroadcast(pcQrPaymentKey(order), String(round).padStart(64, "0"));
      times.push(performance.now() - start);
    }
    return times;
  };`;

export const bench: Bench = async (stage) => {
  const { network, page, close } = await openSavedWallet(stage);
  await page.goto("/");
  await page.getByText("TXID").first().waitFor();
  await page.waitForTimeout(1000);
  const reviews: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    // Each round asks for a new order, so the hash changes to a link that the app hasn't handled
    // yet.
    reviews.push(
      await page.evaluate<number>(followLinkScript(network.control.merchant.order().link)),
    );
    // The review has to be gone before the next round. If its "Pay to" label were still visible,
    // the script's first check would succeed at once and the round would measure nothing.
    await page.goBack();
    await page.waitForTimeout(500);
  }
  // A plain data file of the app's origin: the page can use the same storage, but no app is
  // running in it that could compete for the time or touch the journal.
  await page.goto("/net/app-data/ads/data.json");
  await page.addScriptTag({ content: await pageScript(LOCK_SCRIPT) });
  // The script tag has to be in the page by now, since it defines `timeToLock`. Playwright waits
  // for the returned promise, so this line lasts until all rounds are done.
  const locks = await page.evaluate<number[]>(`timeToLock(${ORDERS}, ${ROUNDS})`);
  await close();
  return [
    {
      name: "From a merchant's link to its review",
      value: `${reviews[0]?.toFixed(0)} ms at first, then ${median(reviews).toFixed(0)} ms`,
      goal: "below 150 ms",
    },
    {
      name: `Locking an order right before its payment is sent, with ${ORDERS} others saved`,
      value: `${median(locks).toFixed(0)} ms`,
      goal: "below 100 ms",
    },
  ];
};
