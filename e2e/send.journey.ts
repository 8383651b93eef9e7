import type { Request } from "playwright-core";
import { createTestWallet } from "../localnet/testWallet";
import { journey } from "./journey";
import {
  openAndUnlock,
  openWithStorage,
  savedAccount,
  savedLegacyAccount,
  userStorage,
} from "./savedState";
import { passSplash, type Scene } from "./scene";
import { enterPasscode, press, scan, see, typeInto, waitForRow } from "./user";

const MAKE = "kelvsnp_txMake";
const SIGN = "kelvsnp_txSign";
const SEND = "kelvsnp_txSend";
const TRANSFER = "kelvsn_userTransferToSingleRecipient";

/** The send form of a user who has just paid another account these amounts. */
async function openSendForm(scene: Scene, account?: { name: string }, paidAmounts: string[] = []) {
  const payer = account ?? (await savedAccount(scene, "Ada"));
  const { shortAddress: recipient } = await createTestWallet(scene.network);
  const recentTransactions = paidAmounts.map((amount) => ({
    ...payer,
    recipientAddress: recipient,
    amount,
    timestamp: Date.now(),
  }));
  const saved = {
    "user-storage": userStorage([payer]),
    "transaction-record-storage": JSON.stringify({ state: { recentTransactions } }),
  };
  const page = await openWithStorage(scene, saved, "/send");
  const { control } = scene.network;
  return {
    page,
    recipient,
    fail: control.next,
    calls: (method: string) => control.calls({ method }).length,
    /** How many payments of this amount the recipient got, not counting the coins that new accounts get. */
    arrived: (amount: string) =>
      control.mainChain.payments({ address: recipient }).filter((paid) => paid.amount === amount)
        .length,
    pay: async (amount: string) => {
      await typeInto(page.getByLabel("Recipient's address"), recipient);
      await typeInto(page.getByLabel("Amount of KELV"), amount);
      await press(page, "Send");
      await press(page, "Continue");
      await press(page, "Confirm");
    },
  };
}

journey("one account pays another, and both see it pending and then confirmed", async (scene) => {
  const { screenshot, network } = scene;
  const { mainChain } = network.control;
  mainChain.change({ network: "main", blockSeconds: 86_400 });
  const accounts = await Promise.all(["Bo", "Ada"].map((name) => savedAccount(scene, name)));
  const page = await openAndUnlock(scene, accounts);
  const switchTo = async (from: string, to: string) => {
    await press(page, `${from}, Select Account`);
    await page.getByRole("button", { name: new RegExp(`^${to}, KELV`) }).click();
  };

  await press(page, "Receive");
  await press(page, /Copy$/);
  await press(page, "Back");
  await switchTo("Bo", "Ada");
  await press(page, "Send");
  await press(page, "Paste");
  await typeInto(page.getByLabel("Amount of KELV"), "1.5");
  await screenshot(page, "form");
  await press(page, "Send");
  await see(page, "1.52 KELV");
  await screenshot(page, "summary");
  await press(page, "Continue");
  await see(page, "Once submitted, this transaction can't be undone.");
  await press(page, "Confirm");
  await enterPasscode(page);
  await see(page, "Please keep the app open");
  await screenshot(page, "progress");
  await see(page, "Transfer Date");
  await screenshot(page, "result");
  await press(page, "Back to home");

  await see(page, "998.48");
  await waitForRow(page, "Sending", "-1.50");
  await screenshot(page, "sending");
  await switchTo("Ada", "Bo");
  await waitForRow(page, "Receiving", "+1.50");
  await screenshot(page, "receiving");

  mainChain.mine({ blocks: 3 });
  await page.clock.fastForward(20_000);
  await waitForRow(page, "Received", "+1.50");
  await see(page, "1,001.50");
  await switchTo("Bo", "Ada");
  await waitForRow(page, "Sent", "-1.50");
  await see(page, "998.48");
});

journey("the wallet says why a payment failed, and retrying doesn't pay twice", async (scene) => {
  const { page, fail, calls, arrived, pay } = await openSendForm(scene);
  // The wallet makes three attempts to prepare a payment, so all three have to fail.
  const rejectWith = (code: number, method = MAKE) =>
    fail({ method, rpcError: { code, message: "no" }, times: method === MAKE ? 3 : 1 });

  rejectWith(-32004);
  await pay("1.5");
  await see(page, "Transaction failed");
  await see(page, "KELV balance is insufficient to pay the gas fee");
  await see(page, "The Preparing step did not complete. You can try again.");
  await scene.screenshot(page, "no-fee");

  rejectWith(-32009);
  await press(page, "Try Again");
  await see(page, "Insufficient spendable balance.");

  rejectWith(-32010);
  await press(page, "Try Again");
  await see(page, "Some funds are temporarily locked.");

  fail({ method: MAKE, drop: true, times: 3 });
  await press(page, "Try Again");
  await page.getByText("Some funds").waitFor({ state: "detached" });
  await see(page, "Your network may be unstable.");

  fail({ method: SIGN, status: 500 });
  await press(page, "Try Again");
  await see(page, "The Signing step did not complete.");
  await page.goBack();
  await see(page, "The Signing step did not complete.");

  // The node accepts the payment, but its response is lost. Retrying must send the same payment, not a new one.
  fail({ method: SEND, drop: true });
  await press(page, "Try Again");
  await see(page, "Transaction still under processing");
  await scene.screenshot(page, "unconfirmed");
  const makeCallsBefore = calls(MAKE);
  await press(page, "Try Again");
  await see(page, "Transaction Submitted");
  await see(page, "Transfer Date");
  if (arrived("15000000") !== 1 || calls(MAKE) !== makeCallsBefore)
    throw new Error("The recipient wasn't paid exactly once.");
  await press(page, "Back to home");
  await see(page, "998.48");
});

journey("a payment's outcome is shown correctly after the connection was lost", async (scene) => {
  const { context } = scene;
  const { page, fail, calls, arrived, pay } = await openSendForm(scene);
  const loseWhileSending = async () => {
    const before = calls(SEND);
    await press(page, "Try Again");
    while (calls(SEND) === before) await page.waitForTimeout(50);
    await context.setOffline(true);
    await see(page, "Please check the status later in transaction history.");
    await see(page, "Transaction still under processing");
    await context.setOffline(false);
  };

  // If the connection is lost before the payment is signed, it simply fails, and the user can try again.
  fail({ method: MAKE, delay: 1500 });
  await pay("2");
  while (calls(MAKE) === 0) await page.waitForTimeout(50);
  await context.setOffline(true);
  await see(page, "Your network may be unstable.");
  await context.setOffline(false);

  // The response must not arrive before the connection is back, since the wallet couldn't check what it means.
  fail({ method: SEND, delay: 5000, rpcError: { code: -32003, message: "no" } });
  await loseWhileSending();
  await scene.screenshot(page, "lost");
  while (calls("kelvsnp_transactionView") === 0) await page.waitForTimeout(50);
  // On a slow machine, the notice may appear before the clock jumps ahead, and the jump would end it.
  await Promise.all([see(page, "Transaction failed"), page.clock.fastForward(5000)]);
  if (arrived("20000000") !== 0)
    throw new Error("The wallet says that the payment failed, but it arrived.");

  await page.goto("/send");
  await passSplash(page);
  fail({ method: SIGN, status: 503 });
  await pay("2");
  await see(page, "The Signing step did not complete.");
  fail({ method: SEND, delay: 1500 });
  await loseWhileSending();
  await press(page, "Back to home");
  await see(page, "997.98");
  if (arrived("20000000") !== 1) throw new Error("The recipient wasn't paid exactly once.");

  // A user who reloads the page during a payment must not find an empty form and pay again.
  await press(page, "Send");
  fail({ method: SEND, delay: 1500 });
  const before = calls(SEND);
  await pay("3");
  while (calls(SEND) === before) await page.waitForTimeout(50);
  await page.reload();
  await passSplash(page);
  await see(page, "-3.00");
});

journey(
  "the wallet asks before a third identical payment in a row, and a failed one doesn't block the next",
  async (scene) => {
    const paidAmounts = ["15000000", "15000000"];
    const { page, fail, arrived, pay } = await openSendForm(scene, undefined, paidAmounts);
    const waitForQuestion = () => see(page, "for the 3th time consecutively");
    fail({ method: MAKE, status: 503, times: 3 });
    const first = pay("1.5");
    await waitForQuestion();
    await scene.screenshot(page, "again");
    await press(page, "Cancel");
    await press(page, "Continue");
    await waitForQuestion();
    await press(page, "Continue");
    await first;
    await see(page, "The Preparing step did not complete.");
    await press(page, "Back to home");

    await press(page, "Send");
    await pay("1.4");
    await see(page, "Transfer Date");
    if (arrived("14000000") !== 1 || arrived("15000000") !== 0)
      throw new Error("Expected one payment of 1.4 KELV and none of 1.5.");
  },
);

journey("a legacy account's payment is sent at most once per press", async (scene) => {
  const { page, fail, calls, arrived, pay } = await openSendForm(
    scene,
    await savedLegacyAccount(scene),
  );
  fail({ method: TRANSFER, status: 500, rpcError: { code: -1, message: "Not today." } });
  await pay("3");
  await see(page, "Transaction failed");
  await see(page, "Not today.");
  await scene.screenshot(page, "rejected");

  await scene.context.setOffline(true);
  await press(page, "Try Again");
  await see(page, "Please switch to a more stable network and try again.");
  await scene.context.setOffline(false);

  fail({ method: TRANSFER, drop: true });
  await press(page, "Try Again");
  await see(page, "Transaction still under processing");
  if (arrived("30000000") !== 1 || calls(TRANSFER) !== 2)
    throw new Error("The recipient wasn't paid exactly once.");
});

journey(
  "a delayed payment isn't repeated by mistake, but one with a different memo is paid",
  async (scene) => {
    const { context, network, screenshot } = scene;
    const { shortAddress: recipient } = await createTestWallet(network);
    const payer = await savedAccount(scene, "Ada");
    const page = await openWithStorage(scene, { "user-storage": userStorage([payer]) });
    /** Pays with a QR code from the bridge, whose memo names the recipient on the other chain. */
    const pay = async (digit: string) => {
      const memo = {
        from: payer.shortAddress,
        to: recipient,
        recipient: `0x${digit.repeat(40)}`,
        value: "1.5",
      };
      await press(page, "Scan QR");
      await scan(page, JSON.stringify({ memo }));
      await see(page, /Vexa account/);
      await press(page, "Continue");
      await see(page, "1.52 KELV");
      await press(page, "Continue");
      await press(page, "Confirm");
    };
    const arrived = () =>
      network.control.mainChain
        .payments({ address: recipient })
        .filter(({ amount }) => amount === "15000000");

    /** Pays, but the request is held up, and reaches the node only after the page was reloaded. */
    const payAndReload = async (digit: string) => {
      const isSend = (request: Request) => request.postData()?.includes(SEND) ?? false;
      await context.route("**", (route) =>
        isSend(route.request()) ? undefined : route.continue(),
      );
      const [request] = await Promise.all([page.waitForRequest(isSend), pay(digit)]);
      const [url, body, headers] = [request.url(), request.postData(), request.headers()];
      await page.reload();
      await passSplash(page);
      await context.unroute("**");
      await fetch(url, { method: "POST", body, headers });
    };

    await payAndReload("b");
    await pay("b");
    await see(page, "This transfer may already be processed.");
    await screenshot(page, "warning");
    if (arrived().length !== 1) throw new Error("The recipient wasn't paid exactly once.");

    await page.goto("/");
    await passSplash(page);
    await payAndReload("c");
    await pay("d");
    await see(page, "Transfer Date");
    const memos = new Set(arrived().map(({ memo }) => memo));
    if (arrived().length !== 3 || memos.size !== 3)
      throw new Error("Expected three payments with different memos.");
  },
);
