// Typing in the buy form, and the list of someone who has made 2,000 purchases.
import { type Bench, median } from "./measurement";
import { type ScrollTimes, SCROLL_SCRIPT } from "./scroll";
import { otherAmountScript } from "./otherAmountScript";
import { openSavedWallet } from "./openSavedWallet";

const ORDERS = 2000;

const orders = () =>
  Array.from({ length: ORDERS }, (_, index) => ({
    id: ORDERS - index,
    checkoutOrderId: `order-${ORDERS - index}-of-many`,
    currencyCode: ["AS1", "VD81", "TV1"][index % 3],
    latestStatus: ["completed", "expired", "failed"][index % 3],
    paymentIntentCryptoCurrencyId: index % 2 ? "usdt-tron" : "usdc-ethereum",
    paymentIntentCryptoTotalAmount: "100000000",
    totalAmount: "8000000000",
    validityInSeconds: 900,
    createdAt: new Date(Date.UTC(2026, 5, 1) - index * 7_200_000).toISOString(),
  }));

/**
 * The longest time without a frame within 12 seconds. Prices are refetched in that time, but purchases only once a
 * minute.
 */
const LONGEST_FRAME_SCRIPT = `(async () => {
  const frame = () => new Promise(requestAnimationFrame);
  let longest = 0;
  let last = await frame();
  for (const end = last + 12_000; last < end; ) {
    const now = await frame();
    longest = Math.max(longest, now - last);
    last = now;
  }
  return longest;
})()`;

export const bench: Bench = async (stage) => {
  const { context, page, close } = await openSavedWallet(stage);
  await page.goto("/kavo");
  await page.getByText(/^≈/).waitFor();
  await page.waitForTimeout(3000);
  const digits = await page.evaluate<number[]>(otherAmountScript(1));

  await context.route("**/buy/v1/orders", (route) => route.fulfill({ json: orders() }));
  await page.goto("/kavoOrders");
  await page.getByText("Completed").first().waitFor();
  await page.waitForTimeout(3000);
  const pause = await page.evaluate<number>(LONGEST_FRAME_SCRIPT);
  const { scrolling } = await page.evaluate<ScrollTimes>(SCROLL_SCRIPT);
  await close();
  return [
    {
      name: "From a typed digit to the other amount",
      value: `${digits[0]?.toFixed(0)} ms at first, then ${median(digits).toFixed(0)} ms`,
      goal: "at most 50 ms",
    },
    {
      name: `Longest time without a frame while ${ORDERS} purchases are shown`,
      value: `${pause.toFixed(0)} ms`,
      goal: "below 100 ms",
    },
    {
      name: `Longest time without a frame while ${ORDERS} purchases scroll`,
      value: `${scrolling.toFixed(0)} ms`,
      goal: "below 500 ms",
    },
  ];
};
