/*
 * Takes swaps from creation to payout against services the tests control, mainly to show that a
 * deposit isn't paid twice when responses are lost, delayed or refused. Some journeys fill in the
 * form from openForm; the others use openHistory, whose make creates an order at the relay and
 * whose open brings it up in the wallet. Faults are queued with control.next before the step that
 * sends the request, and swapRelay.wish alters a single order. Deposits are counted at the relay,
 * so the verdict doesn't rest on what the screen says.
 */
import type { Page } from "playwright-core";
import { journey } from "./journey";
import { openWithStorage, savedAccount, userStorage } from "./savedState";
import { passSplash, type Scene } from "./scene";
import {
  confirm,
  expectNoFailure,
  expectEqual,
  press,
  see,
  typeInto,
  confirmWithMissingChunk,
} from "./user";

/** The swap form of a user with test coins. */
async function openForm(scene: Scene): Promise<Page> {
  const ada = await savedAccount(scene, "Ada");
  const saved = { "user-storage": userStorage([ada]) };
  const page = await openWithStorage(scene, saved, "/otherAssetsSwap");
  // Without this wait, a test could fill in the form before the wallet knows what the user can
  // spend.
  await see(page, "Balance: 1,000 USDT");
  return page;
}

/**
 * Takes the last order in the relay's list, which suits journeys that create a single one through
 * the form. With no order at all, at(-1) is undefined and reading its id throws.
 */
async function expectOneDeposit({ network }: Scene) {
  const { swapRelay } = network.control;
  const orders = swapRelay.orders();
  const deposits = await swapRelay.deposits({ id: orders.at(-1)!.id });
  if (deposits.length !== 1)
    throw new Error(`${deposits.length} payments reached the order instead of one.`);
}

journey("a swap buys Tovi with USDT", async (scene) => {
  const { screenshot, network } = scene;
  const page = await openForm(scene);
  await screenshot(page, "form");
  await typeInto(page.getByRole("textbox", { name: "From USDT" }), "10");
  await see(page, /BNB$/);
  await screenshot(page, "filled");
  await press(page, "Create Swap");
  await see(page, "Transaction summary");
  await screenshot(page, "progress");
  await press(page, "Continue");
  // While the deposit is being sent for the first time, the wallet must not call it unconfirmed.
  const send = { method: "eth_sendRawTransaction" };
  // Holds the response for six seconds. The checks down to the "sending" screenshot must fit into
  // that time, of which their fixed waits use 1.2 seconds.
  network.control.next({ ...send, delay: 6000 });
  await press(page, "Confirm");
  await see(page, "Sending…");
  // Pressing Confirm only starts the work. The second of waiting below has to count from when the
  // request was really sent.
  while (network.control.calls(send).length === 0) await page.waitForTimeout(50);
  await page.waitForTimeout(1000);
  expectEqual(
    "Notices that the payment isn't confirmed",
    await page.getByText(/not yet confirmed/).count(),
    0,
  );
  // The relay reports the payment before the node has responded.
  const isSeen = async (text: Promise<string>) => (await text).includes('"source_tx_hash":"0x');
  // Matches the status of one order: /swap/ab-1 fits, but /swap/gasless/ab-1 doesn't, since
  // nothing may follow the first segment. Playwright awaits the predicate, so it may read the
  // body. A hash starting with 0x means the relay already knows the payment.
  await page.waitForResponse(
    (answer) => /\/swap\/[\w-]+$/.test(answer.url()) && isSeen(answer.text()),
  );
  await page.waitForTimeout(200);
  // Expects exactly one: 0 would mean that the relay's report ended the notice early, and 2 that
  // it was shown twice.
  expectEqual('"Sending…" notices', await page.getByText("Sending…").count(), 1);
  await screenshot(page, "sending");
  await see(page, "Swap Progress");
  await screenshot(page, "status");
  await press(page, "Done");
  await see(page, "Completed");
  await screenshot(page, "home");
  await page.getByRole("button", { name: /^View Details/ }).click();
  await see(page, "Target tx");
  await expectOneDeposit(scene);
});

journey("a swap that sells Tovi can be finished after a reload", async (scene) => {
  const { screenshot } = scene;
  const page = await openForm(scene);
  await press(page, "Direction");
  await typeInto(page.getByRole("textbox", { name: "From TOVI" }), "20");
  await see(page, /KELV$/);
  await screenshot(page, "filled");
  await press(page, "Create Swap");
  await see(page, "Transaction summary");
  await screenshot(page, "progress");
  // The order exists at the relay but hasn't been paid. After the reload, the wallet has to find
  // it and offer to continue from the home page.
  await page.reload();
  await passSplash(page);
  await see(page, "In Progress");
  await screenshot(page, "home");
  await page.getByRole("button", { name: /^View Details/ }).click();
  await press(page, "Continue");
  await screenshot(page, "confirmation");
  await press(page, "Confirm");
  await see(page, "Swap Progress");
  await press(page, "Done");
  await expectOneDeposit(scene);
  await page.goto("/otherAssetsSwapHistory");
  await passSplash(page);
  await see(page, "History");
  await screenshot(page, "history");
});

/**
 * One way of paying a deposit. The order's settings lead the wallet to it, and call describes the
 * resulting request, so that a test can make exactly that one fail.
 */
type DepositCase = {
  mode: string;
  /**
   * Derived from the parameter of swapRelay.create, so a setting that the relay control doesn't
   * accept is a type error here.
   */
  order: Partial<Parameters<Scene["network"]["control"]["swapRelay"]["create"]>[0]>;
  /** The request that pays the deposit. */
  call: { method?: string; path?: string };
};

/**
 * The settings decide the request: on Ethereum, gas "gasless_v2" leads to /transfers, and "usdt"
 * to /swap/gasless/. The wording of mode matters beyond the test titles, because
 * MISSING_CHUNK_CASES picks its rows by the words "relay" and "forward".
 */
const DEPOSIT_CASES: DepositCase[] = [
  {
    mode: "sent by the wallet itself",
    order: { chain: "bsc" },
    call: { method: "eth_sendRawTransaction" },
  },
  {
    mode: "in tokens",
    order: { direction: "sell_nvt", chain: "bsc" },
    call: { method: "kelvsnp_txSend" },
  },
  {
    mode: "through the transfer relay",
    order: { chain: "ethereum", gas: "gasless_v2" },
    call: { method: "POST", path: "/transfers" },
  },
  {
    mode: "by forward request",
    order: { chain: "ethereum", gas: "usdt" },
    call: { method: "POST", path: "/swap/gasless/" },
  },
  {
    mode: "by forward request on Tron",
    order: { chain: "tron", gas: "usdt" },
    call: { method: "POST", path: "/swap/gasless/" },
  },
];

/** The account's EVM and Tron addresses, read from the wallet's requests to the relay. */
async function walletsOf({ network }: Scene, page: Page) {
  // Searches the recorded history requests for a recipient with the given start, "0x" for EVM or
  // "T" for Tron. Requests without a recipient count as an empty text and don't match.
  const findAddress = (start: string): string | undefined =>
    network.control
      .calls({ path: "/swap/history" })
      .map(({ query }) => query.recipient ?? "")
      .find((address) => address.startsWith(start));
  // Ends once the wallet has asked for the history of both addresses, so the page must already be
  // on a screen that sends those requests.
  while (!findAddress("0x") || !findAddress("T")) await page.waitForTimeout(100);
  return { evm: findAddress("0x")!, tron: findAddress("T")! };
}

type Order = DepositCase["order"];

/** The swap history of a user with test coins, and a way to create orders that the form can't. */
async function openHistory(scene: Scene) {
  const { network } = scene;
  const ada = await savedAccount(scene, "Ada");
  const saved = { "user-storage": userStorage([ada]) };
  const page = await openWithStorage(scene, saved, "/otherAssetsSwapHistory");
  // Has to come before leaving the history page, whose requests reveal the addresses.
  const { evm, tron } = await walletsOf(scene, page);
  // This page loads the balances.
  await page.goto("/otherAssetsSwap");
  await passSplash(page);
  await see(page, "Balance: 1,000 USDT");
  const make = async (order: Order) => {
    // Chains other than Tron share the EVM address, and so does an order that names no chain.
    const wallet = order.chain === "tron" ? tron : evm;
    const { id } = await network.control.swapRelay.create({
      ...order,
      wallet,
      account: ada.shortAddress,
    });
    return id;
  };
  // Starts from the swap form, where the "Swap history" button is, so tests return to
  // /otherAssetsSwap before opening another order. Pass a page as the second argument to act on
  // another device.
  const open = async (id: string, on = page) => {
    await press(on, "Swap history");
    await on.getByText(id).click();
  };
  // The saved storage is returned too, so that a second device can start with the same account.
  return { saved, page, make, open };
}

/**
 * The labels under which the wallet may let the user go on, depending on what it knows about the
 * lost deposit. The anchors keep longer names that merely contain one of these words from
 * matching.
 */
const RETRY_BUTTON = /^(Check payment status|Continue|Retry)$/;

for (const { mode, order, call } of DEPOSIT_CASES) {
  journey(
    `a swap's deposit is paid once, even if the response is lost (${mode})`,
    async (scene) => {
      const { screenshot, network } = scene;
      const { swapRelay } = network.control;
      const { page, make, open } = await openHistory(scene);
      const id = await make(order);
      // Keeps the relay from reporting the deposit, so the wallet can't learn from the order that
      // it has paid already. The test's own count through deposits still includes it.
      swapRelay.wish({ id, blindFor: 600 });
      await open(id);
      await press(page, "Continue");
      await screenshot(page, "1-confirmation");
      // Queued after Continue, so that it's waiting when Confirm sends the payment. The payment
      // arrives but its response is lost, and with three of them dropped, two repeated attempts
      // fare the same.
      network.control.next({ ...call, drop: true, times: 3 });
      await press(page, "Confirm");
      // Depending on the mode, the wallet moves on by itself, offers to check the payment, or says
      // that the status is unclear. Each is acceptable, but a report of failure isn't.
      await see(page, /^(Swap Progress|Check payment status|Submission status is unclear.*)$/);
      await screenshot(page, "2-lost");
      await expectNoFailure(page);
      await page.reload();
      await passSplash(page);
      await page.getByRole("button", { name: /^View Details/ }).click();
      const retryButton = page.getByRole("button", { name: RETRY_BUTTON });
      await see(page, /^(Swap Progress|Transaction summary)$/);
      await page.waitForTimeout(1000);
      await screenshot(page, "3-reopened");
      await expectNoFailure(page);
      // The order continues by itself once the wallet finds its deposit on the chain.
      const nextStep = page.getByText("Swap Progress").or(retryButton).filter({ visible: true });
      await nextStep.first().waitFor();
      // The button can vanish between the check and the click, if the wallet finds the deposit
      // just then. A click that fails is therefore ignored, and the wait for "Swap Progress"
      // decides.
      if (await retryButton.isVisible())
        await retryButton.click({ timeout: 5000 }).catch(() => undefined);
      await see(page, "Swap Progress");
      await screenshot(page, "4-pressed");
      await expectNoFailure(page);
      swapRelay.wish({ id, blindFor: 0 });
      await press(page, "Done");
      // Counted after the reload and the possible second press, the two points where another
      // payment could have been sent.
      const deposits = await swapRelay.deposits({ id });
      if (deposits.length !== 1)
        throw new Error(`${deposits.length} payments reached the order instead of one.`);
    },
  );
}

journey("a swap paid on one device isn't paid again on another", async (scene) => {
  const { screenshot, network } = scene;
  const { saved, page, make, open } = await openHistory(scene);
  // A separate browser context with the same saved account, so the two devices share the keys but
  // not what each has stored since.
  const other = await openWithStorage(await scene.otherDevice(), saved, "/otherAssetsSwap");
  await see(other, "Balance: 1,000 USDT");
  for (const order of [{ chain: "bsc" }, { chain: "ethereum", gas: "gasless_v2" }] as const) {
    const id = await make(order);
    network.control.swapRelay.wish({ id, blindFor: 600 });
    // Both devices reach the confirmation before either one pays. The second then holds a summary
    // that was right when it was shown but is out of date when Confirm is pressed.
    for (const device of [page, other]) {
      await device.goto("/otherAssetsSwap");
      await passSplash(device);
      await open(id, device);
      await press(device, "Continue");
    }
    await press(page, "Confirm");
    await see(page, "Swap Progress");
    // Establishes that the first payment has arrived, so that the same count after the second
    // Confirm shows that nothing was added.
    await expectDeposits(scene, id, 1);
    await press(other, "Confirm");
    await see(other, /^The account, order or fee has changed/);
    await screenshot(other, `rejected-${order.chain}`);
    await expectDeposits(scene, id, 1);
  }
});

journey("a swap that expired, changed, or was tampered with isn't paid", async (scene) => {
  const { screenshot, network } = scene;
  const { swapRelay } = network.control;
  const { page, make, open } = await openHistory(scene);
  // Goes from the order to the history and on to the form, where open can start again. Waiting for
  // "In progress" in between keeps the second press from landing on the page that the first is
  // still leaving.
  const back = async () => {
    await press(page, "Back");
    await see(page, "In progress");
    await press(page, "Back");
  };

  const changedId = await make({ chain: "bsc" });
  await open(changedId);
  await press(page, "Continue");
  // The amount is in the token's smallest unit. USDT has 18 decimals on this chain, so 99 followed
  // by 18 zeros is the 99 that the page must show.
  swapRelay.wish({ id: changedId, order: { amount_in: "99000000000000000000" } });
  // The Confirm button disappears, since the user was confirming a different amount.
  await see(page, "99");
  await page.getByRole("button", { name: "Confirm" }).waitFor({ state: "hidden" });
  await screenshot(page, "changed");
  await back();

  const expiredId = await make({ chain: "tron" });
  await open(expiredId);
  await press(page, "Continue");
  // The order runs out while its confirmation is open, so the wallet has to notice at the press of
  // Confirm or shortly before. Either message is accepted for that reason.
  swapRelay.wish({ id: expiredId, secondsLeft: 0 });
  await press(page, "Confirm");
  await see(page, /changed|Swap expired/);
  await back();

  const falsified = await make({ chain: "ethereum", gas: "usdt" });
  // The address is well formed, 0x and 40 digits, so checking its format wouldn't be enough to
  // reject it.
  swapRelay.wish({ id: falsified, gasless: { relay_address: `0x${"1".repeat(40)}` } });
  await open(falsified);
  await press(page, "Continue");
  await press(page, "Confirm");
  await see(page, /Create a new order|isn't available/);
  await screenshot(page, "falsified");
  await back();

  const foreign = await make({ chain: "bsc" });
  // The payout would go to an account other than the user's. This is set before the order is
  // opened, so the warning must appear without a press of Continue.
  swapRelay.wish({ id: foreign, order: { recipient_address: "kel0100somebodyelse" } });
  await open(foreign);
  await see(page, /Don't send this payment/);
  await screenshot(page, "foreign");
  // All four orders are counted at the end, so a payment that was sent late, after its own step,
  // is noticed as well.
  for (const id of [changedId, expiredId, falsified, foreign]) {
    const deposits = await swapRelay.deposits({ id });
    if (deposits.length > 0)
      throw new Error("A swap was paid after it expired, changed, or was tampered with.");
  }
});

journey(
  "a swap canceled on its own page shows as canceled in the list of orders",
  async (scene) => {
    const { page, make } = await openHistory(scene);
    await make({ chain: "bsc" });
    await page.goto("/tradeOrders");
    await passSplash(page);
    await page.getByRole("button", { name: /Pending$/ }).click();
    await press(page, "Cancel");
    await press(page, "Cancel swap");
    await see(page, "Swap cancelled");
    // Returns to the list without loading the page again, so the list itself has to pick up the
    // cancellation.
    await press(page, "Back");
    await page.getByRole("button", { name: /Cancelled$/ }).waitFor();
  },
);

journey("a rejected deposit can be retried without paying twice", async (scene) => {
  const { screenshot, network } = scene;
  const { swapRelay, transferRelay } = network.control;
  const { page, make, open } = await openHistory(scene);
  const ids = [
    await make({ chain: "tron" }),
    await make({ chain: "ethereum", gas: "gasless_v2", amount: "12" }),
  ];
  network.control.next({
    path: "/broadcasttransaction",
    body: { result: false, code: "SIGERROR", message: "" },
  });
  // The queued faults meet the orders by type: the refused broadcast hits the Tron order, and this
  // failed transfer the gasless one. Each is used up by the first attempt, so Retry goes through.
  transferRelay.endNext({ status: "FAILED" });
  for (const [index, id] of ids.entries()) {
    await page.goto("/otherAssetsSwap");
    await passSplash(page);
    await open(id);
    await press(page, "Continue");
    await press(page, "Confirm");
    await see(page, "Retry");
    await screenshot(page, `rejected-${index}`);
    await press(page, "Retry");
    await see(page, "Swap Progress");
    await press(page, "Done");
    const deposits = await swapRelay.deposits({ id });
    if (deposits.length !== 1)
      throw new Error(`${deposits.length} payments reached the order instead of one.`);
    await see(page, "Swap History");
  }
});

journey('impatient taps on "Sending…" never retry a deposit that then fails', async (scene) => {
  const { control } = scene.network;
  const { page, make, open } = await openHistory(scene);
  const broadcast = { path: "/broadcasttransaction" };
  const body = { result: false, code: "SIGERROR", message: "" };
  // Holds the response for 1.5 seconds and then rejects the deposit, which leaves time to tap
  // while "Sending…" is still shown.
  control.next({ ...broadcast, delay: 1500, body });
  await open(await make({ chain: "tron" }));
  await confirm(page);
  // Measured once, while the button says "Sending…". The taps go to these coordinates rather than
  // to a named button, so they keep hitting the same spot when its label turns to "Retry".
  const { x, y } = (await page.getByRole("button", { name: "Sending…" }).boundingBox())!;
  const tap = async () => {
    await page.mouse.click(x + 20, y + 20);
    await page.waitForTimeout(300);
  };
  const retryButton = page.getByRole("button", { name: "Retry" });
  while (!(await retryButton.isVisible())) await tap();
  // Eight more taps at 300 ms each go on for at least 2.4 seconds after "Retry" has appeared. A
  // run of taps that began on "Sending…" must not trigger it.
  for (let taps = 0; taps < 8; taps += 1) await tap();
  expectEqual("Times the deposit was sent", control.calls(broadcast).length, 1);
});

/**
 * Reads the count at once, without waiting for a payment to arrive. Callers first wait for the
 * screen that shows the step is finished.
 */
async function expectDeposits({ network }: Scene, id: string, count: number) {
  const deposits = await network.control.swapRelay.deposits({ id });
  expectEqual("Payments to the order", deposits.length, count);
}

journey("a paid swap that expires is tracked until the money is refunded", async (scene) => {
  const { screenshot, network } = scene;
  const { swapRelay } = network.control;
  const { page, make, open } = await openHistory(scene);
  const id = await make({ chain: "bsc" });
  // While the relay doesn't see the payment, the order can run out although it was paid. Setting
  // blindFor back to 0 later lets the relay discover the payment and refund it.
  swapRelay.wish({ id, blindFor: 600 });
  await open(id);
  await confirm(page);
  await see(page, "Swap Progress");
  await expectDeposits(scene, id, 1);
  swapRelay.wish({ id, secondsLeft: 0 });
  // The source transaction has to stay visible along with the expiry, since it's the user's
  // evidence that money was sent.
  await see(page, "Swap expired");
  await see(page, "Source tx");
  await screenshot(page, "expired");

  await page.goto("/tradeOrders");
  await passSplash(page);
  await page.getByRole("button", { name: /Expired$/ }).click();
  await see(page, "Deposit TXID");
  await screenshot(page, "record");
  await page.goto("/otherAssetsSwapHistory");
  await passSplash(page);
  await page.getByText(id).click();
  await see(page, "Swap expired");
  await see(page, "Source tx");
  swapRelay.wish({ id, blindFor: 0 });
  await see(page, "Swap refunded");
  await screenshot(page, "refunded");
  await expectDeposits(scene, id, 1);
});

journey(
  "a deposit that couldn't be sent isn't retried after the swap has expired",
  async (scene) => {
    const { screenshot, network } = scene;
    const { swapRelay } = network.control;
    const { page, make, open } = await openHistory(scene);
    const id = await make({ chain: "bsc" });
    const call = { method: "eth_sendRawTransaction" };
    // Twenty failures outlast the wallet's own repeated attempts, so the deposit doesn't get
    // through during the test.
    network.control.next({ ...call, status: 503, times: 20 });
    await open(id);
    await confirm(page);
    await see(page, "Check payment status");
    swapRelay.wish({ id, secondsLeft: 0 });
    await see(page, "Swap expired");
    // Taken once the swap shows as expired. If three broadcasts were sent by then, there must
    // still be three after the reload and the long wait below.
    const broadcastCount = network.control.calls(call).length;
    await page.goto("/otherAssetsSwapHistory");
    await passSplash(page);
    await page.getByText(id).click();
    await see(page, "Swap expired");
    await see(page, "Source tx");
    await screenshot(page, "expired");
    // Long enough for the wallet to check on the deposit once more.
    await page.waitForTimeout(11_000);
    expectEqual("Broadcasts of the deposit", network.control.calls(call).length, broadcastCount);
    await expectDeposits(scene, id, 0);
  },
);

journey("the user can leave an order whose relay doesn't respond", async (scene) => {
  const { screenshot, network } = scene;
  const { page, make, open } = await openHistory(scene);
  const id = await make({ chain: "bsc" });
  const path = `/swap/${id}`;
  // Responses are used in the order they were queued: the first request fails with 503, and the
  // next two hang for a minute.
  network.control.next({ path, status: 503 });
  network.control.next({ path, delay: 60_000, times: 2 });
  await open(id);
  await see(page, "Server Error.");
  // The wallet requests the order again.
  while (network.control.calls({ path }).length < 2) await page.waitForTimeout(100);
  await page.waitForTimeout(500);
  await screenshot(page, "hanging");
  // The second request is still open at this point. Merely starting it must not clear the error
  // and leave the user with no explanation.
  expectEqual(
    "The error is still visible",
    await page.getByText("Server Error.").isVisible(),
    true,
  );
  await press(page, "Back");
  await see(page, "Swap History");
  await page.getByText(id).click();
  await see(page, "Transaction summary");
  await page.getByRole("button", { name: "Continue" }).waitFor();
});

journey(
  "the user is told if a swap's deposit may have been submitted, or has to wait for another one",
  async (scene) => {
    const { screenshot, network } = scene;
    const { page, make, open } = await openHistory(scene);
    const lost = await make({ chain: "ethereum", gas: "usdt" });
    await open(lost);
    // A gateway timeout doesn't tell whether the deposit was accepted, so the wallet has to say
    // that it may have been. The same notice must come back after a reload.
    network.control.next({ method: "POST", path: "/swap/gasless/", status: 504 });
    await confirm(page);
    await see(page, /^The transaction may have been submitted/);
    await page.reload();
    await passSplash(page);
    await page.getByRole("button", { name: /^View Details/ }).click();
    await see(page, /^The transaction may have been submitted/);
    await screenshot(page, "lost");

    // The relay accepts the next deposit, but is slow to report the order's status.
    await page.goto("/otherAssetsSwap");
    await passSplash(page);
    const taken = await make({ chain: "ethereum", gas: "usdt", amount: "11" });
    await open(taken);
    // The path includes the order's id, so the loop below isn't satisfied by the submission of the
    // previous order.
    const submission = { method: "POST", path: `/swap/gasless/${taken}` };
    network.control.next({ ...submission, delay: 1000 });
    await confirm(page);
    while (network.control.calls(submission).length === 0) await page.waitForTimeout(100);
    // Queued once the submission is under way. Its response comes after 1 second, but each status
    // takes 4, so at 2.5 seconds the wallet has an accepted deposit and no news of it, and must
    // still say that it's submitting.
    network.control.next({ path: `/swap/${taken}`, delay: 4000, times: 3 });
    await page.waitForTimeout(2500);
    await see(page, /^Submitting securely/);
    await see(page, "Swap Progress");

    await page.goto("/otherAssetsSwap");
    await passSplash(page);
    const unreadable = await make({ chain: "ethereum", gas: "usdt", amount: "12" });
    // Without a forward request the wallet has nothing to sign for this deposit. The user must
    // still be able to cancel the order.
    network.control.swapRelay.wish({ id: unreadable, gasless: { forward_request: null } });
    await open(unreadable);
    await page.getByRole("button", { name: "Cancel" }).waitFor();
    await screenshot(page, "unreadable");

    // Another device is sending a deposit from the same wallet.
    await page.goto("/otherAssetsSwap");
    await passSplash(page);
    const refused = await make({ chain: "tron", gas: "usdt", amount: "13" });
    // The refusal comes at submission, after the user has confirmed. The wallet should explain it
    // as a wait for the earlier transaction.
    network.control.swapRelay.refuseNext({ at: "submit", code: "GASLESS_NONCE_RESERVED" });
    await open(refused);
    await confirm(page);
    await see(page, /^Waiting for the previous transaction/);
    await screenshot(page, "rejected");
  },
);

journey(
  "a swap that changed after the user confirmed it has to be confirmed again",
  async (scene) => {
    const { screenshot, network } = scene;
    const { swapRelay } = network.control;
    const { page, make, open } = await openHistory(scene);
    const id = await make({ chain: "tron" });
    // The first broadcast is rejected, which leaves a confirmed but unpaid order with a Retry
    // button. The change below is made in that state.
    network.control.next({
      path: "/broadcasttransaction",
      body: { result: false, code: "SIGERROR", message: "" },
    });
    await open(id);
    await confirm(page);
    await see(page, "Retry");
    // USDT has 6 decimals on Tron, so 99000000 is 99. A rate of 125 basis points is 1.25 percent.
    swapRelay.wish({
      id,
      order: { amount_in: "99000000" },
      riskFee: {
        amount: "1200000",
        rate_bps: 125,
        level: "high",
        score: 71,
        notice: "repeat_charged",
      },
    });
    await see(page, "99");
    // Retry would pay on the strength of the earlier confirmation, which was for another amount.
    // It must disappear, and the user starts again from Continue.
    await page.getByRole("button", { name: "Retry" }).waitFor({ state: "hidden" });
    await screenshot(page, "changed");
    await press(page, "Continue");
    await see(page, "Risky funds detected");
    // Limited to the dialog, because the summary behind it can have a Continue button of its own.
    await page.getByRole("dialog").getByRole("button", { name: "Continue" }).click();
    // Accepting the risk isn't confirming the payment, so nothing may have been sent before
    // Confirm.
    await expectDeposits(scene, id, 0);
    await press(page, "Confirm");
    await see(page, "Swap Progress");
    await expectDeposits(scene, id, 1);
  },
);

// The deposits for which the app loads more code after the summary. Deposits in tokens don't need any, and neither do
// those that the wallet itself sends on chains other than Tron.
const MISSING_CHUNK_CASES: Pick<DepositCase, "mode" | "order">[] = [
  { mode: "sent by the wallet itself", order: { chain: "tron" } },
  ...DEPOSIT_CASES.filter(({ mode }) => /relay|forward/.test(mode)),
];

for (const { mode, order } of MISSING_CHUNK_CASES) {
  journey(
    `a swap's deposit can be retried if the app's code for it couldn't be loaded (${mode})`,
    async (scene) => {
      const { page, make, open } = await openHistory(scene);
      const id = await make(order);
      await open(id);
      await confirmWithMissingChunk(page, (name) => scene.screenshot(page, name));
      // The wallet couldn't load the code for the deposit, so none may have arrived yet. This
      // makes the count of 1 at the end the result of the second attempt.
      await expectDeposits(scene, id, 0);
      const retry = page.getByRole("button", { name: "Retry" });
      // Both ways on are accepted: a Retry button where the user is, or a confirmation from the
      // start. isVisible doesn't wait, so what's on the screen at this moment decides.
      if (await retry.isVisible()) await retry.click();
      else await confirm(page);
      await see(page, "Swap Progress");
      await press(page, "Done");
      await expectDeposits(scene, id, 1);
    },
  );
}

journey(
  "the wallet shows a swap's risk fee, six payments, a refund, and two swaps paid out in one transfer",
  async (scene) => {
    const { screenshot, network } = scene;
    const { swapRelay } = network.control;
    const { page, make, open } = await openHistory(scene);
    // Stops before Confirm, so that a test can deal with the risk dialog first or go straight on.
    const pay = async (id: string) => {
      await open(id);
      await press(page, "Continue");
    };
    const many = await make({ chain: "bsc", amount: "31" });
    // Set before the order is opened, so that the risk dialog appears on the way to the
    // confirmation. The six payments show up only once the deposit is made.
    swapRelay.wish({
      id: many,
      payments: 6,
      riskFee: {
        amount: "1200000",
        rate_bps: 125,
        level: "high",
        score: 71,
        notice: "repeat_charged",
        tiers: [
          { level: "low", rate_bps: 0 },
          { level: "high", rate_bps: 125 },
        ],
      },
    });
    await pay(many);
    await see(page, "Risky funds detected");
    await screenshot(page, "risk");
    await page.getByRole("dialog").getByRole("button", { name: "Continue" }).click();
    await press(page, "Confirm");
    await see(page, /^Transferred/);
    await see(page, /6 payments/);
    await screenshot(page, "payments");
    await press(page, "Done");

    await page.goto("/otherAssetsSwap");
    await passSplash(page);
    const refunded = await make({ chain: "bsc" });
    swapRelay.wish({ id: refunded, refund: true });
    await pay(refunded);
    await press(page, "Confirm");
    await see(page, "Swap refunded");
    await screenshot(page, "refund");
    await press(page, "Done");

    const together = [
      await make({ chain: "bsc", amount: "11" }),
      await make({ chain: "bsc", amount: "12" }),
    ];
    // The two orders have to be joined before the first deposit arrives, or the first could be
    // paid out by itself.
    swapRelay.payTogether({ ids: together });
    for (const id of together) {
      await page.goto("/otherAssetsSwap");
      await passSplash(page);
      await pay(id);
      await press(page, "Confirm");
      await see(page, "Swap Progress");
    }
    await press(page, "Done");
    await see(page, "Swap History");
    await page.goto("/");
    await passSplash(page);
    // Orders of 11 and 12 pay out 10.5 and 11.5, so 0.5 is taken from each. The single transfer
    // must appear as these two rows and not as one of 22.
    await see(page, "+10.5");
    await see(page, "+11.5");
    await screenshot(page, "two-rows");
  },
);

journey(
  "the user is told why a swap can't be created, and can leave a swap that was opened offline",
  async (scene) => {
    const { screenshot, network, context } = scene;
    const ada = await savedAccount(scene, "Ada");
    const page = await openWithStorage(
      scene,
      { "user-storage": userStorage([ada]) },
      "/otherAssetsSwap",
    );
    await page.setViewportSize({ width: 320, height: 568 });
    await see(page, "Balance: 1,000 USDT");
    await typeInto(page.getByRole("textbox", { name: "From USDT" }), "10");
    // Refuses one attempt. The second press of Create Swap sends the same form again and must
    // succeed without the user typing the amount anew.
    network.control.swapRelay.refuseNext({
      at: "create",
      code: "TOO_MANY_OPEN_ORDERS",
      status: 400,
    });
    await press(page, "Create Swap");
    await see(page, /too many orders/);
    await page.waitForTimeout(500);
    await screenshot(page, "rejected");
    await press(page, "Create Swap");
    await page.getByRole("button", { name: "Cancel" }).waitFor();
    await page.goto("/");
    await passSplash(page);
    const banner = page.getByRole("button", { name: /^View Details/ });
    await banner.waitFor();
    // Gives the app time to finish loading while it's online, since the swap's page has to open
    // from what's already there.
    await page.waitForTimeout(3000);
    // Cuts off the whole browser context, so the order can't be fetched when the banner is
    // pressed. Back must still lead to the home page.
    await context.setOffline(true);
    await banner.click();
    await page.waitForTimeout(4000);
    await screenshot(page, "offline");
    await press(page, "Back");
    await see(page, "Assets");
  },
);
