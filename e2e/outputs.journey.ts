/*
 * Checks how the wallet merges and splits the outputs (UTXOs) that its balance consists of, when
 * something interrupts the work: the app is closed, the network rejects a transaction, or the user
 * makes a payment. Each journey gives Ada outputs, queues normal, slow or failing answers for
 * certain RPC methods, and then compares the logged calls with the outputs that are left. Queued
 * answers are used up in order, so the order of the `control.next` lines decides which transaction
 * is hit.
 */
import { journey } from "./journey";
import { openWithStorage, savedAccount, userStorage } from "./savedState";
import type { Scene } from "./scene";
import { press, see, typeInto } from "./user";

/**
 * Making and sending a transaction are separate calls, so a test can hold up or reject one without
 * the other. The last journey tells its KELV payment from the token merges by the method that
 * makes them.
 */
const MAKE = "kelvsnp_txMake";
const MAKE_TOKEN = "kelvsnp_txMakeNVTTransfer";
const SEND = "kelvsnp_txSend";

/** An account with test coins, plus the outputs in `seed`. Blocks are only mined on request. */
async function savedHolder(
  { network }: Scene,
  seed?: { outputs: number; amount: string; asset?: string },
) {
  const account = await savedAccount({ network }, "Ada");
  const { mainChain } = network.control;
  // One block per day, so none arrives by itself during a journey. This has to be set before the
  // page opens.
  mainChain.change({ network: "main", blockSeconds: 86_400 });
  if (seed) mainChain.seed({ to: account.shortAddress, ...seed });
  // A function rather than a value, because the journeys need the number of outputs at different
  // moments.
  const balance = (asset?: string) => mainChain.balance({ address: account.shortAddress, asset });
  return { account, balance };
}

journey("300 outputs are merged, even if the app is closed partway through", async (scene) => {
  const { control } = scene.network;
  const { account, balance } = await savedHolder(scene, { outputs: 300, amount: "10000000" });
  const saved = { "user-storage": userStorage([account]) };
  const page = await openWithStorage(scene, saved, "/utxoConsolidation");
  await see(page, "Ready");
  await scene.screenshot(page, "ready");
  await press(page, "Start Check");
  await see(page, "Consolidation will consume gas fees during the process.");
  await scene.screenshot(page, "question");
  // This entry changes nothing and lets the first transaction through. The next one holds the
  // second for a minute, so the page is closed while that request is open.
  control.next({ method: SEND });
  control.next({ method: SEND, delay: 60_000 });
  await press(page, "Start Consolidation");
  while (control.calls({ method: SEND }).length < 2) await page.waitForTimeout(50);
  await see(page, "1/3");
  await scene.screenshot(page, "consolidating");
  await page.close();

  const reopened = await scene.open("/utxoConsolidation");
  await press(reopened, "Start Check");
  await press(reopened, "Start Consolidation");
  await see(reopened, "Successfully consolidated 3 UTXO groups");
  await scene.screenshot(reopened, "completed");
  // Two of these calls were made before the page was closed, so the reopened app may add only one.
  // A merge that started over would send more than three.
  const sends = control.calls({ method: SEND }).length;
  const { totalNumOfUTXO } = balance();
  if (sends !== 3 || totalNumOfUTXO !== 50) {
    throw new Error(
      `${sends} transactions left ${totalNumOfUTXO} outputs. Expected 3 transactions and 50 outputs.`,
    );
  }
  await press(reopened, "Done");
  await see(reopened, "Ada");
});

journey("a split that the network rejects partway through says how far it got", async (scene) => {
  const { control } = scene.network;
  const { account, balance } = await savedHolder(scene, {
    outputs: 2,
    amount: "500000",
    asset: "DOLV",
  });
  const settings = { usePreviewData: true, isFinishStepIntroduction: true };
  const page = await openWithStorage(
    scene,
    {
      "user-storage": userStorage([account]),
      "app-settings-storage": JSON.stringify({ state: settings }),
    },
    "/settingsPage",
  );
  await press(page, "UTXO Splitting");
  await press(page, "TOVI");
  await scene.screenshot(page, "form");
  await typeInto(page.getByLabel("Target UTXO count"), "20");
  await see(page, "Transactions: 4 · Stages: 1");
  // 20 outputs of 9,999 each would take 199,980 TOVI.
  await typeInto(page.getByLabel("Value per UTXO (TOVI)"), "9999");
  await see(page, "is more than your spendable");
  await scene.screenshot(page, "too-much");
  await page.getByRole("button", { name: /^Suggested/ }).click();
  await press(page, "Continue");
  await see(page, "About 0.08 KELV (4 × 0.02 KELV)");
  // Twice the estimate of 0.08 KELV.
  await see(page, "the split stops at 0.16 KELV in fees");
  await scene.screenshot(page, "question");

  // Of the four planned transactions, two are made normally and the third is refused, so exactly
  // two may be sent.
  control.next({ method: MAKE_TOKEN, times: 2 });
  control.next({ method: MAKE_TOKEN, rpcError: { code: -32003, message: "no" } });
  await press(page, "Confirm");
  await see(page, "Split failed");
  await see(page, "the network rejected the split. Try again later.");
  // The expected count comes from the simulated chain, so the screen must report the outputs that
  // really exist after the partial split.
  await see(page, `${balance("DOLV").totalNumOfUTXO} / 20 UTXOs`);
  await scene.screenshot(page, "rejected");
  if (control.calls({ method: SEND }).length !== 2)
    throw new Error("The split didn't send exactly two transactions.");
  await press(page, "Done");
  await see(page, "Select an asset");
});

journey(
  "a payment made while tokens are being merged goes first, and the merge continues afterward",
  async (scene) => {
    const { control } = scene.network;
    const { account, balance } = await savedHolder(scene);
    const { shortAddress: recipient } = await savedAccount(scene, "Bo");
    const page = await openWithStorage(scene, { "user-storage": userStorage([account]) });
    // `calls()` is a growing log, so its length at some moment can serve as `since` to count only
    // the merges requested after it.
    const countMerges = (since = 0) =>
      control
        .calls()
        .slice(since)
        .filter(({ method }) => method === MAKE_TOKEN).length;
    await press(page, "Send");
    await typeInto(page.getByLabel("Recipient's address"), recipient);
    await typeInto(page.getByLabel("Amount of KELV"), "1.5");
    await press(page, "Send");
    await press(page, "Continue");

    // If these outputs had arrived earlier, they might already be merged by the time the form is filled in.
    const tokens = { outputs: 56, amount: "500", asset: "DOLV" };
    control.mainChain.seed({ to: account.shortAddress, ...tokens });
    // The slow answers keep a merge in progress when "Confirm" is pressed, so the payment really
    // has to compete with it.
    control.next({ method: MAKE_TOKEN, delay: 1000, times: 2 });
    control.next({ method: MAKE, delay: 1500 });
    while (countMerges() === 0) await page.clock.fastForward(5000);
    await press(page, "Confirm");
    while (control.calls({ method: MAKE }).length === 0) await page.waitForTimeout(20);
    // From here until the payment's result is shown, no merge may be requested.
    const callsBefore = control.calls().length;
    await see(page, "Transfer Date");
    if (countMerges(callsBefore) > 0)
      throw new Error("Tokens were merged while the user was paying.");
    const before = countMerges();
    if (before > 8) throw new Error("The merge didn't stop for the payment.");

    while (balance("DOLV").totalNumOfUTXO > 5) {
      // Merging needs new blocks as well as the page's timers, so each round moves both forward.
      control.mainChain.mine({ blocks: 3 });
      await page.clock.fastForward(20_000);
      // Advancing the clock during a request would make the request time out.
      for (let seen = 0; seen < control.calls().length; await page.waitForTimeout(300)) {
        // Repeats until 300 ms pass without a new call. If 40 calls are logged and 43 after the
        // pause, it waits once more, and it ends when the log still has 43.
        seen = control.calls().length;
      }
    }
    const { totalBalance, totalNumOfUTXO } = balance("DOLV");
    // The seed adds 56 × 500 = 28,000 to the 50,000 that the account already had. Merging must
    // keep the total of 78,000.
    if (totalNumOfUTXO !== 5 || totalBalance !== String(50_000 + 56 * 500)) {
      throw new Error("The merge didn't end with all tokens in five outputs.");
    }
    // 1.5 KELV at 10,000,000 units each. `at(-1)` takes the latest payment, and if there is none,
    // `undefined` fails the check too.
    if (control.mainChain.payments({ address: recipient }).at(-1)?.amount !== "15000000") {
      throw new Error("The recipient wasn't paid.");
    }
  },
);
