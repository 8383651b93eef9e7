/*
 * Plays a wallet user who swaps TOVI for six other coins and back, while the test steers the
 * network behind the app. openHome prepares an account and returns helpers: make creates an order
 * directly at the relay, and open presses its banner on the home screen. The test then confirms
 * the payment on screen, often after queuing a fault for the request that the next press will
 * cause. A screen can't prove that money moved once or not at all, so expectPayments asks the
 * relay how many payments reached the order. Orders share one account and one home screen, so a
 * test ends an order before it opens the next.
 */
import type { Page } from "playwright-core";
import { journey } from "./journey";
import { openWithStorage, savedAccount, waitForWallets, userStorage } from "./savedState";
import { passSplash, pauseClock, type Scene } from "./scene";
import { confirm, expectNoFailure, press, see, confirmWithMissingChunk } from "./user";

type Chain = "ethereum" | "bsc" | "bitcoin" | "solana" | "tron" | "zcash";
/**
 * Translates the chain names used for orders into the keys of the wallets that waitForWallets
 * returns. They differ for bsc alone, which becomes "bnb-smart-chain". Because of the Record type,
 * a chain added to the union without an entry here doesn't compile.
 */
const NETWORKS: Record<Chain, string> = {
  ethereum: "ethereum",
  bsc: "bnb-smart-chain",
  bitcoin: "bitcoin",
  solana: "solana",
  tron: "tron",
  zcash: "zcash",
};
/**
 * Object.keys returns plain strings, hence the cast. The order is that of the entries above, so
 * the test that loops over it starts with ethereum and ends with zcash.
 */
const CHAINS = Object.keys(NETWORKS) as Chain[];

/** Enough for any order that the tests create. */
async function giveCoins({ network }: Scene, chain: Chain, to: string) {
  const { evmNodes, bitcoin, zcash, tron, solana } = network.control;
  switch (chain) {
    case "ethereum":
    case "bsc":
      // Both chains are EVM chains, where amounts are in units of 10^-18 coin, so this is one
      // whole coin. It's computed as a bigint because 10^18 is larger than the integers a number
      // can hold exactly.
      return evmNodes.pay({ chain, to, amount: String(10n ** 18n) });
    case "bitcoin":
      return bitcoin.pay({ to, amount: "1000000" });
    case "zcash":
      return zcash.pay({ to, amount: "1000000000" });
    case "tron":
      return tron.pay({ to, amount: "1000000000" });
    case "solana":
      // 5000000000 lamports are 5 SOL, at 10^9 lamports per SOL.
      return solana.pay({ to, lamports: "5000000000" });
  }
}

/** The home screen, and a way to create orders without the form. */
async function openHome(scene: Scene, { hasKelv = true } = {}) {
  const { thorchain, mainChain } = scene.network.control;
  thorchain.change({ pause: 300 });
  // Set before savedAccount, so that the choice is in place when Ada's account is made.
  mainChain.change({ welcomeCoins: hasKelv });
  const ada = await savedAccount(scene, "Ada");
  if (!hasKelv) {
    mainChain.pay({ to: ada.shortAddress, amount: "100000", asset: "DOLV" });
    // Mined before the page opens, so the wallet finds the token payment already on the chain when
    // it first loads.
    mainChain.mine({ blocks: 3 });
  }
  const page = await openWithStorage(scene, { "user-storage": userStorage([ada]) });
  // The addresses come from the running wallet, so make can't be called until the page has listed
  // them.
  const wallets = await waitForWallets(page, ada.name);
  const addressOn = (chain: Chain) => wallets[NETWORKS[chain]]!.address;
  // A purchase is paid in the foreign coin, so the address is funded first. A sale is paid in TOVI
  // and needs no such coins. The owner is the Ethereum address whatever the chain, while the
  // wallet address follows the chain.
  const make = async (chain: Chain, kind: "tovi_buy" | "tovi_sell" = "tovi_buy") => {
    if (kind === "tovi_buy") await giveCoins(scene, chain, addressOn(chain));
    const made = await thorchain.create({
      kind,
      chain,
      owner: addressOn("ethereum"),
      wallet: addressOn(chain),
      account: ada.shortAddress,
    });
    return (made as { id: string }).id;
  };
  // Opens whichever unfinished order comes first, not a certain id. That's why a test has to
  // finish, cancel or expire one order before it makes and opens another. Without first(),
  // Playwright would refuse to click if several buttons matched.
  const open = () =>
    page
      .getByRole("button", { name: /^View Details.*In Progress/ })
      .first()
      .click();
  return { page, make, open };
}

/**
 * Looks once and doesn't wait, so call it after the screen or the relay has shown that the payment
 * is through. For a count of 0, call it when a wrong payment would have had time to arrive.
 */
async function expectPayments({ network }: Scene, id: string, count = 1) {
  const payments = await network.control.thorchain.payments({ id });
  if (payments.length !== count)
    throw new Error(`${payments.length} payments reached the order, which is the wrong number.`);
}

for (const kind of ["tovi_buy", "tovi_sell"] as const) {
  journey(`Thorchain: ${kind} orders in six coins can be paid from their banner`, async (scene) => {
    const { page, make, open } = await openHome(scene);
    for (const chain of CHAINS) {
      const id = await make(chain, kind);
      await open();
      if (chain === "bitcoin") await scene.screenshot(page, "1-summary");
      await press(page, "Continue");
      if (chain === "bitcoin") await scene.screenshot(page, "2-confirmation");
      await press(page, "Confirm");
      // Waiting here, before the press below, makes the screenshot show the finished order and not
      // the payment in progress.
      await page.getByRole("button", { name: "Done" }).waitFor();
      if (chain === "bitcoin") await scene.screenshot(page, "3-done");
      await press(page, "Done");
      await expectPayments(scene, id);
    }
    await scene.screenshot(page, "4-home");
  });
}

/**
 * What identifies the request that sends a signed payment: an RPC method on Ethereum, a URL path
 * on Tron. The entries are spread into control.next, which accepts either.
 */
const BROADCAST_CALLS = {
  ethereum: { method: "eth_sendRawTransaction" },
  tron: { path: "/wallet/broadcasttransaction" },
} as const;

/**
 * Polls the relay's own record, not the screen. Between looks, half a second really passes and the
 * page's clock jumps 10 seconds, so the app's timers come due. After 60 rounds, about 30 real
 * seconds and 10 minutes for the app, it gives up. An order that isn't found has the status
 * undefined, which counts as not there yet.
 */
async function waitForStatus({ network }: Scene, page: Page, id: string, status: string) {
  const { thorchain } = network.control;
  const findOrder = () =>
    (thorchain.orders() as { id: string; status: string }[]).find((order) => order.id === id);
  for (let attempt = 0; findOrder()?.status !== status; attempt += 1) {
    if (attempt === 60) throw new Error(`The order's status is still "${findOrder()?.status}".`);
    await page.waitForTimeout(500);
    await page.clock.fastForward(10_000);
  }
}

for (const chain of ["ethereum", "tron"] as const) {
  journey(`Thorchain: a deposit on ${chain} whose response is lost is paid once`, async (scene) => {
    const { control } = scene.network;
    const { page, make, open } = await openHome(scene);
    const id = await make(chain);
    await open();
    await press(page, "Continue");
    // Queued after Continue and right before Confirm, so the fault meets the broadcast. The next
    // line makes the report to the relay fail too, which leaves the app without any word on what
    // became of the payment.
    control.next({ ...BROADCAST_CALLS[chain], drop: true, times: 2 });
    control.next({ path: "/customer-deposit", method: "POST", status: 503, times: 2 });
    await press(page, "Confirm");
    await see(page, /not yet confirmed/);
    await scene.screenshot(page, "lost");
    // The payment may well have gone out, so the app has to call it unconfirmed. Calling it failed
    // would invite the user to pay again.
    await expectNoFailure(page);
    // This second confirmation is where a careless wallet would pay twice. The count at the end of
    // the test must still be one.
    await press(page, "Continue");
    await press(page, "Confirm");
    await see(page, "Swap Progress");
    await expectNoFailure(page);
    // The reload discards what the page held in memory, so the order has to reach its end from
    // what was saved.
    await page.reload();
    await passSplash(page);
    await waitForStatus(scene, page, id, "completed");
    await expectPayments(scene, id);
  });
}

journey("Thorchain: an order that expires unpaid no longer mentions a payment", async (scene) => {
  const { thorchain, next } = scene.network.control;
  const { page, make, open } = await openHome(scene);
  // The request that sends the payment depends on the kind: a purchase broadcasts a Bitcoin
  // transaction, a sale sends one on the main chain.
  for (const [kind, call] of [
    ["tovi_buy", { path: "/bitcoin/tx", method: "POST" }],
    ["tovi_sell", { method: "kelvsnp_txSend" }],
  ] as const) {
    const id = await make("bitcoin", kind);
    await open();
    await press(page, "Continue");
    next({ ...call, status: 503 });
    await press(page, "Confirm");
    // Playwright also counts hidden elements, so without the filter a copy on a screen that isn't
    // showing would keep the loop below from ending.
    const unknownNotice = page.getByText(/not yet confirmed/).filter({ visible: true });
    await unknownNotice.first().waitFor();
    thorchain.wish({ id, secondsLeft: 0 });
    // Allows 30 rounds, about 15 real seconds and 5 minutes on the page's clock, for the app to
    // notice that the order has expired.
    for (let attempt = 0; (await unknownNotice.count()) > 0; attempt += 1) {
      if (attempt === 30) throw new Error("The expired order still mentions a payment.");
      await page.waitForTimeout(500);
      await page.clock.fastForward(10_000);
    }
    await see(page, /expired/i);
    await scene.screenshot(page, `ended-${kind}`);
    await press(page, "Done");
    await expectPayments(scene, id, 0);
  }
});

// The same late report leads to two ends: with time left the order completes, and with its time
// used up the coin is refunded.
for (const [chain, end] of [
  ["bsc", "completed"],
  ["solana", "coin_refunded"],
] as const) {
  journey(`Thorchain: an order whose deposit is reported late ends as ${end}`, async (scene) => {
    const { control } = scene.network;
    const { page, make, open } = await openHome(scene);
    const id = await make(chain);
    await open();
    // The deposit itself goes through, and just the app's report of it to the relay fails, three
    // times.
    control.next({ path: "/customer-deposit", method: "POST", status: 503, times: 3 });
    await press(page, "Continue");
    await press(page, "Confirm");
    await see(page, "Swap Progress");
    await see(page, /not yet confirmed/);
    await scene.screenshot(page, "unreported");
    await expectNoFailure(page);
    await press(page, "Back");
    await press(page, /^Close: /);
    if (end === "coin_refunded") {
      control.thorchain.wish({ id, secondsLeft: 0 });
      await page.reload();
      await passSplash(page);
    }
    await waitForStatus(scene, page, id, end);
    // The refunded order also has one payment, since this counts deposits that arrived and not how
    // the order ended.
    await expectPayments(scene, id);
  });
}

journey("Thorchain: without KELV, a sale can be finished after a reload", async (scene) => {
  const { control } = scene.network;
  const { page, make, open } = await openHome(scene, { hasKelv: false });
  const id = await make("ethereum", "tovi_sell");
  await open();
  await see(page, "Total payment");
  await scene.screenshot(page, "1-summary");
  await press(page, "Continue");
  control.next({ method: "kelvsnp_txSend", status: 503 });
  await press(page, "Confirm");
  await see(page, /not yet confirmed/);
  await scene.screenshot(page, "2-unconfirmed");
  // The send call failed, so the payment has been made by the wallet but hasn't reached the order.
  await expectPayments(scene, id, 0);
  await page.reload();
  await passSplash(page);
  await open();
  await see(page, /not yet confirmed/);
  // The RPC method is inside the request body, so the body is searched as text. The match is on
  // the start of the name and therefore includes longer ones such as kelvsnp_txMakeNVTTransfer.
  const countMakeCalls = () =>
    control
      .calls({ path: "/node/v1/" })
      .filter(({ body }) => JSON.stringify(body).includes("kelvsnp_txMake")).length;
  // Taken right before the retry, so the calls for the first payment are in both counts and a
  // difference can come from the retry alone. A newly made payment could be paid in addition to
  // the first.
  const before = countMakeCalls();
  await press(page, "Continue");
  await press(page, "Confirm");
  await page.getByRole("button", { name: "Done" }).waitFor();
  await scene.screenshot(page, "3-done");
  await press(page, "Done");
  if (countMakeCalls() !== before)
    throw new Error("The wallet created a new payment instead of sending the first one.");
  await expectPayments(scene, id);
  await page.getByRole("tab", { name: "Other Assets" }).click();
  await page.getByRole("button", { name: /^ETH/ }).click();
  // Matches amounts such as +0.0123, with at least one digit after 0.01.
  const payouts = page.getByText(/^\+0\.01\d+/).filter({ visible: true });
  await payouts.first().waitFor();
  // Give the chain time to list the payout as well. It must still show only once.
  await page.waitForTimeout(3000);
  await scene.screenshot(page, "4-history");
  const count = await payouts.count();
  if (count !== 1) throw new Error(`The history shows the payout ${count} times.`);
});

for (const [kind, call] of [
  ["tovi_buy", BROADCAST_CALLS.tron],
  ["tovi_sell", { method: "kelvsnp_txSend" }],
] as const) {
  journey(
    `Thorchain: a ${kind} order canceled just before its payment isn't paid`,
    async (scene) => {
      const { page, make, open } = await openHome(scene);
      const id = await make("tron", kind);
      await open();
      await press(page, "Continue");
      const confirmButton = page.getByRole("button", { name: "Confirm", exact: true });
      await confirmButton.waitFor();
      // Leaves time for the sheet to slide in.
      await page.waitForTimeout(1000);
      // The payment starts a moment after the final confirmation.
      await pauseClock(page);
      // The clock stands still, so timers started by this click wait for runFor. The two runs of
      // 300 ms let the cancel question open while the payment is still ahead.
      await confirmButton.click();
      await page.clock.runFor(300);
      await press(page, "Cancel");
      await page.clock.runFor(300);
      // If the payment is sent in spite of the question, it takes 4 seconds to get through. The
      // waits below add up to 6 seconds, so a wrong payment would have arrived before the count.
      scene.network.control.next({ ...call, delay: 4000 });
      await page.clock.resume();
      // About as long as it takes to read the question.
      await page.waitForTimeout(2000);
      await page.getByRole("dialog").getByRole("button").last().click();
      await see(page, "Cancelled");
      await page.waitForTimeout(4000);
      await expectPayments(scene, id, 0);
    },
  );
}

journey(
  "Thorchain: a deposit can be retried if the app's code for it couldn't be loaded",
  async (scene) => {
    const { page, make, open } = await openHome(scene);
    const id = await make("tron");
    await open();
    // The helper gets a callback for screenshots because it knows the page but not the scene.
    await confirmWithMissingChunk(page, (name) => scene.screenshot(page, name));
    await expectPayments(scene, id, 0);
    await confirm(page);
    await page.getByRole("button", { name: "Done" }).waitFor();
    await expectPayments(scene, id);
  },
);

journey(
  "Thorchain: a Bitcoin fee that rises before the final confirmation has to be confirmed again",
  async (scene) => {
    const { page, make, open } = await openHome(scene);
    const id = await make("bitcoin");
    await open();
    await press(page, "Continue");
    // Raised after Continue, when the user has already been shown the lower fee. The first Confirm
    // must therefore stop and pay nothing.
    scene.network.control.bitcoin.changeFees({ rate: 20 });
    await press(page, "Confirm");
    await see(page, /^The network fee went up/);
    await scene.screenshot(page, "higher-fee");
    await expectPayments(scene, id, 0);
    await confirm(page);
    await page.getByRole("button", { name: "Done" }).waitFor();
    await expectPayments(scene, id);
  },
);

journey("Thorchain: the wallet shows how an order ended if it wasn't completed", async (scene) => {
  const { thorchain } = scene.network.control;
  const { page, make, open } = await openHome(scene);

  const foreign = await make("bitcoin");
  // The relay now names an address that isn't Ada's, so paying would benefit someone else. The
  // wallet has to notice this itself.
  thorchain.wish({ id: foreign, order: { user_norvane_address: "kel0100somebodyelse" } });
  await open();
  await press(page, "Continue");
  await press(page, "Confirm");
  await see(page, /Don't send this payment/);
  await scene.screenshot(page, "1-foreign");
  await expectPayments(scene, foreign, 0);

  await press(page, "Cancel");
  await page.getByRole("dialog").getByRole("button").last().click();
  await see(page, "Cancelled");
  await scene.screenshot(page, "2-canceled");
  await press(page, "Done");

  for (const [kind, end, text] of [
    ["tovi_buy", "coin_refunded", "Refunded"],
    ["tovi_sell", "tovi_restored", "Tovi returned"],
    ["tovi_sell", "stablecoin_delivered", "USDC sent"],
  ] as const) {
    const id = await make("tron", kind);
    // The end is chosen before the user pays, so the relay heads for it as soon as the payment is
    // in.
    thorchain.wish({ id, end });
    await open();
    await press(page, "Continue");
    await press(page, "Confirm");
    await see(page, text);
    await scene.screenshot(page, end);
    await press(page, "Done");
  }

  // The relay has lost this order, so canceling it leads back to the form.
  await make("ethereum");
  await open();
  thorchain.refuseNext({ at: "cancel", code: "not_found", status: 404 });
  await press(page, "Cancel");
  await page.getByRole("dialog").getByRole("button").last().click();
  await page.getByRole("textbox", { name: "You pay" }).waitFor();
  await press(page, "Back");
  await see(page, "Transactions");
});

journey(
  "Thorchain: an order can't be paid until its fee is known, and can be opened offline",
  async (scene) => {
    const { context, network, screenshot } = scene;
    const { page, make, open } = await openHome(scene);
    await page.setViewportSize({ width: 320, height: 568 });
    await make("bitcoin");
    await page.getByRole("button", { name: /In Progress/ }).waitFor();
    // Queued before the order opens, so the fee can't be loaded at first. Later attempts use up
    // the eight failures.
    network.control.next({ path: "/utxo", status: 503, times: 8 });
    await open();
    await see(page, /Couldn't refresh the BTC gas fee/);
    await screenshot(page, "fee-unknown");
    await page.getByRole("button", { name: "Continue", disabled: true }).waitFor();
    // Moves the app's clock on until a retry gets the fee and Continue is enabled.
    while (await page.getByRole("button", { name: "Continue", disabled: true }).isVisible()) {
      await page.clock.fastForward(10_000);
      await page.waitForTimeout(500);
    }
    await press(page, "Back");
    // The connection is cut on the home screen, so the order has to open from what the app already
    // has.
    await context.setOffline(true);
    await open();
    await see(page, "You pay");
    await see(page, /Check your network/);
    await screenshot(page, "offline");
    await press(page, "Back");
    await see(page, "Assets");
  },
);
