/*
 * Follows tokens on the main chain through the wallet's own screens. The first test registers
 * RAIN, mints it, sends part to a second account and burns the rest, mining blocks by hand between
 * the steps. The other two start from openTokenForm, which funds a mainnet account with chosen
 * coins and opens its TOVI send form. They check who bears the fee and what balance remains usable
 * after a payment. Amounts are followed on screen, and calls and arrived add the network's view of
 * what was requested and paid.
 */
import { createTestWallet } from "../localnet/testWallet";
import { journey } from "./journey";
import { openAndUnlock, openWithStorage, savedAccount, userStorage } from "./savedState";
import type { Scene } from "./scene";
import { enterPasscode, press, see, typeInto, waitForRow } from "./user";

journey("a token can be registered, minted, sent, and burned", async (scene) => {
  const { screenshot, network } = scene;
  const { mainChain } = network.control;
  const networkMode = "TEST_NET_2" as const;
  // At one day per block, no block arrives by itself while the test runs. Transactions confirm
  // when the test mines, which keeps the balances on screen predictable.
  mainChain.change({ network: "test", blockSeconds: 86_400 });
  // Promise.all keeps the order of the names whichever account is ready first, so ada and bo can't
  // be swapped.
  const [ada, bo] = await Promise.all(
    ["Ada", "Bo"].map((name) => savedAccount(scene, name, { networkMode })),
  );
  const page = await openAndUnlock(scene, [ada!, bo!], { currentAccountNetworkMode: networkMode });
  // Mining alone doesn't change the screen. The jump of 20 seconds lets the page's timers come
  // due, so that it asks for the new state.
  const confirmTransactions = async () => {
    mainChain.mine({ network: "test", blocks: 3 });
    await page.clock.fastForward(20_000);
  };

  await press(page, "Register New NVT");
  const terms = {
    "NVT Name": "Rain",
    "Token Symbol": "RAIN",
    "Base-unit Name": "drop",
    "Sub-unit Name": "mist",
    "Unit Scale": "100",
    "Planned Total Supply": "1e6",
  };
  // The keys are the labels of the fields, and they are filled in the order listed above.
  for (const [label, text] of Object.entries(terms)) await typeInto(page.getByLabel(label), text);
  await screenshot(page, "register");
  await press(page, "Register");
  // The supply was typed as 1e6, so this also checks that the exponent is understood and written
  // out.
  await see(page, /Planned Total Supply: 1,000,000$/);
  await screenshot(page, "register-question");
  await press(page, "Confirm");
  await see(page, "Registration Successful");
  await press(page, "OK");
  await confirmTransactions();
  await page.getByRole("button", { name: /^RAIN/ }).click();
  await waitForRow(page, "Registered", "0");

  // Starts and ends on RAIN's page. Done leads to the home screen, so the token is opened again
  // after its transaction has confirmed.
  const mintOrBurn = async (action: "Mint" | "Burn", amount: string) => {
    await press(page, action);
    await typeInto(page.getByLabel(/^Amount/), amount);
    await screenshot(page, action);
    await press(page, "Confirm");
    await see(page, "Amount: ");
    // The form has a Confirm button too, and the question on top of it comes later in the page,
    // hence last().
    await page.getByRole("button", { name: "Confirm" }).last().click();
    await enterPasscode(page);
    await see(page, "Operation");
    await screenshot(page, `${action}-done`);
    await press(page, "Done");
    await confirmTransactions();
    await page.getByRole("button", { name: /^RAIN/ }).click();
  };
  await mintOrBurn("Mint", "1000.5");
  await waitForRow(page, "Minted", "+1,000.5");

  await press(page, "Send");
  await typeInto(page.getByLabel("Recipient's address"), bo!.shortAddress);
  await typeInto(page.getByLabel("Amount of RAIN"), "400.25");
  await press(page, "Send");
  await see(page, "+ 0.02 KELV");
  await press(page, "Continue");
  await press(page, "Confirm");
  await enterPasscode(page);
  await see(page, "Transfer Date");
  await press(page, "Back to home");
  await confirmTransactions();

  // 1000.5 minted less 400.25 sent leaves 600.25. Finding the button by that balance shows that
  // the transfer has been counted. Burning 600.25 below then uses up the rest.
  await page.getByRole("button", { name: /^RAIN, 600.25/ }).click();
  await waitForRow(page, "Sent", "-400.25");
  await mintOrBurn("Burn", "600.25");
  await waitForRow(page, "Burned", "-600.25");
  await screenshot(page, "history");
  await press(page, "Back");
  // Four transactions at 0.02 KELV each.
  await see(page, "999.92");

  await press(page, "Ada, Select Account");
  await page.getByRole("button", { name: /^Bo, KELV/ }).click();
  await page.getByRole("button", { name: /^RAIN, 400.25/ }).click();
  await waitForRow(page, "Received", "+400.25");
  // Bo only received RAIN, so the issuer's transactions mustn't be in his history. This also
  // succeeds if such rows never appear.
  await page
    .getByRole("button", { name: /^(Registered|Minted|Burned)/ })
    .waitFor({ state: "hidden" });
});

/** The TOVI send form of a mainnet account that has only these coins. */
async function openTokenForm(scene: Scene, coins: { asset?: string; amount: string }[]) {
  const { control } = scene.network;
  control.mainChain.change({ welcomeCoins: false });
  const payer = await savedAccount(scene, "Ada");
  const { shortAddress: recipient } = await createTestWallet(scene.network);
  for (const coin of coins) control.mainChain.pay({ to: payer.shortAddress, ...coin });
  control.mainChain.mine({ blocks: 3 });
  const page = await openWithStorage(scene, { "user-storage": userStorage([payer]) });
  await page.getByRole("button", { name: /^TOVI/ }).click();
  await press(page, "Send");
  return {
    page,
    payer,
    // A function, not a list, so that a test sees the calls made up to the moment it asks.
    calls: (method: string) => control.calls({ method }),
    arrived: () => control.mainChain.payments({ address: recipient }).length,
    // Stops after the final confirmation without waiting for a result, because one caller expects
    // the payment to be rejected.
    pay: async (amount: string) => {
      await typeInto(page.getByLabel("Recipient's address"), recipient);
      await typeInto(page.getByLabel("Amount of TOVI"), amount);
      await press(page, "Send");
      await press(page, "Continue");
      await press(page, "Confirm");
    },
  };
}

journey(
  "without KELV, the fee is paid in the token, even if KELV arrives before a retry",
  async (scene) => {
    const { mainChain } = scene.network.control;
    const coins = [{ asset: "DOLV", amount: "5000" }];
    const { page, payer, calls, arrived, pay } = await openTokenForm(scene, coins);
    await see(page, "0.1 TOVI");
    await scene.screenshot(page, "form");

    // With an empty sponsor, nobody can advance the KELV fee, so the first attempt has to fail
    // before anything is sent.
    mainChain.change({ sponsorFunds: "0" });
    await pay("12.5");
    await see(page, "The fee sponsor has insufficient KELV.");
    await see(page, "The Preparing step did not complete.");
    await scene.screenshot(page, "rejected");
    // Now there's enough KELV for the fee, but the user agreed to pay it in TOVI.
    mainChain.pay({ to: payer.shortAddress, amount: "1000000000" });
    mainChain.mine({ blocks: 3 });
    await page.clock.fastForward(20_000);
    // Refilled after Ada has received KELV, so at the retry both ways to pay the fee are open and
    // the wallet's choice shows.
    mainChain.change({ sponsorFunds: "1000000000" });
    await press(page, "Try Again");
    await see(page, "Transfer Date");
    await see(page, "0.1 TOVI");
    const makeParams = calls("kelvsnp_txMakeNVTTransfer").map(
      ({ body }) => (body as { params: Record<string, unknown> }).params,
    );
    // Expects two calls, the rejected attempt and the retry. Both must be gasless and neither may
    // name a KELV fee, or the user would pay differently from what was agreed.
    if (makeParams.length !== 2 || makeParams.some(({ gasless, fee }) => !gasless || fee)) {
      throw new Error("The fee wasn't paid in the token, as the user had agreed.");
    }
    if (arrived() !== 1) throw new Error("The recipient wasn't paid exactly once.");
    await press(page, "Back to home");
    // The account began with 5000 base units, which are 50 TOVI: 50 - 12.5 sent - 0.1 fee = 37.4.
    await see(page, "37.4");
  },
);

journey("the send form shows how much can be spent now, and when the rest can", async (scene) => {
  // One-minute blocks give the form something to estimate from: the three minutes it announces
  // below are three blocks.
  scene.network.control.mainChain.change({ blockSeconds: 60 });
  const coins = [{ amount: "1000000000" }, { asset: "DOLV", amount: "50000" }];
  const { page, pay } = await openTokenForm(scene, coins);
  await pay("1.5");
  await see(page, "Transfer Date");
  await press(page, "Back to home");
  await press(page, "Send");
  // No blocks are mined by hand after the payment, so the balance is still tied up when the form
  // is opened again.
  await see(page, "Temporarily available balance 0.00 KELV. About 3 min until the full balance");
  await scene.screenshot(page, "kelv");
  await press(page, /^Select asset/);
  await page.getByRole("radio", { name: /TOVI/ }).click();
  await see(page, "Temporarily available balance 0 TOVI. About 3 min until the full balance");
  await scene.screenshot(page, "token");
});
