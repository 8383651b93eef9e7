// The dashboard of a profile with many payouts, and the time from the shop's payment request to the order's review.
import { typeInto } from "../../e2e/user";
import { type Bench, median } from "./measurement";
import { SCROLL_SCRIPT, type ScrollTimes } from "./scroll";
import { openSavedWallet } from "./openSavedWallet";

/**
 * The size of the history that the pool reports. It's also printed in the name of the result.
 */
const PAYOUTS = 500;
/**
 * Odd, so that the median is one of the measured times: the third of five once they're sorted.
 */
const ROUNDS = 5;

/** From the page's payment request to the first frame of the review. */
const REVIEW_SHOWN_SCRIPT = `new Promise((resolve) => {
  let start;
  addEventListener("message", ({ data }) => {
    if (!start && String(data?.text).includes("PAY_REQUEST")) start = performance.now();
  }, true);
  const check = () => {
    const label = [...document.querySelectorAll("div")].find((one) => one.textContent === "Pay to");
    if (start && label?.checkVisibility()) {
      requestAnimationFrame(() => resolve(performance.now() - start));
    } else requestAnimationFrame(check);
  };
  check();
})`;

export const bench: Bench = async (stage) => {
  const { network, account, page, close } = await openSavedWallet(stage);
  const { miningPool } = network.control;
  // Used twice: to register the user with the pool, and later to fill in the login form. The two
  // have to match, or the dashboard never opens.
  const credentials = { email: "ada@example.com", password: "miner_2026" };
  const [profile] = miningPool.user({
    ...credentials,
    profiles: [{ name: "Rig", walletAddress: account.shortAddress }],
  });
  // The payouts belong to the profile just created, so they need its username. They exist before
  // the app first loads, so the dashboard finds the whole history at login.
  miningPool.past({ username: profile!.username, payouts: PAYOUTS, ranges: 3 });
  await page.goto("/");
  await page.getByText("TXID").first().waitFor();

  await page.getByRole("button", { name: "Buy SARN METAL" }).click();
  // The shop runs in a frame inside the wallet's page. Its buttons are found through this locator,
  // while the review appears in the page around it.
  const shop = page.frameLocator('iframe[title="Buy SARN METAL"]');
  await shop.getByRole("link", { name: "Buy a miner" }).click();
  await shop.getByRole("button", { name: "Order" }).click();
  const reviews: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    // Deliberately not awaited yet. The script has to be listening before "Pay" is pressed, and
    // its promise can't resolve until the request has come, so awaiting it here would wait
    // forever.
    const review = page.evaluate<number>(REVIEW_SHOWN_SCRIPT);
    await shop.getByRole("button", { name: "Pay" }).click();
    reviews.push(await review);
    // Closes the review, so that its "Pay to" label is hidden when the next round starts.
    // Otherwise the next request would be timed against the old review. The pause lets the closing
    // finish first.
    await page.getByRole("button", { name: "Back" }).last().click();
    await page.waitForTimeout(500);
  }

  // Loads the app again, which removes the shop and its frame before the dashboard is measured.
  await page.goto("/");
  await page.getByRole("tab", { name: "Mining Pools" }).click();
  await page.getByRole("button", { name: "Log In" }).click();
  await typeInto(page.getByRole("textbox", { name: "Email Address" }), credentials.email);
  await typeInto(page.getByRole("textbox", { name: "Password" }), credentials.password);
  await page.getByRole("button", { name: "Login", exact: true }).click();
  // This text shows that the login has succeeded. The pause after it keeps the dashboard's first
  // rendering out of the scroll times, and gives the list time to grow tall enough for the scroll
  // script to find it.
  await page.getByText("Current Balance").waitFor();
  await page.waitForTimeout(1000);
  // `loading` is the longest gap on the way down, while more payouts arrive. `scrolling` is the
  // longest on the way back up, when they're all there.
  const { loading, scrolling } = await page.evaluate<ScrollTimes>(SCROLL_SCRIPT);
  await close();
  return [
    {
      name: "From the shop's payment request to its review",
      value: `${reviews[0]?.toFixed(0)} ms at first, then ${median(reviews).toFixed(0)} ms`,
      goal: "below 150 ms",
    },
    {
      name: `Longest time without a frame while ${PAYOUTS} payouts load, and while they scroll`,
      value: `${loading.toFixed(0)} ms, ${scrolling.toFixed(0)} ms`,
      goal: "below 500 ms",
    },
  ];
};
