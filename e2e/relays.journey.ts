import type { Page } from "playwright-core";
import { pageScript } from "../tools/pageScript";
import { journey } from "./journey";
import {
  pageWithStorage,
  openWithStorage,
  savedAccount,
  waitForWallets,
  userStorage,
} from "./savedState";
import { passSplash, pauseClock, type Scene } from "./scene";
import { confirm, expectEqual, press, see, typeInto } from "./user";

/**
 * Sends a transfer with the app's own code. `send` resolves once the relay has the transfer and the app has saved it.
 */
const SCRIPT = `
  import { getConfiguration } from "./src/base/config/serverConfigClient";
  import { useServerConfigStore } from "./src/base/config/useServerConfigStore";
  import { storage } from "./src/base/storage/storage";
  import { useTransferGaslessFlowStore } from "./src/otherassets/relays/jobs/useTransferGaslessFlowStore";
  import { executeTransferGasless } from "./src/otherassets/relays/transfer/executeTransferGasless";
  import { readGaslessSubmission } from "./src/otherassets/relays/saved/submissionStore";
  import { transferSubmissionKey } from "./src/otherassets/relays/saved/transferKey";
  import { friend, gaslessTransfer, sender } from "./tools/test/gaslessTransfer";
  window.sender = sender;
  window.send = async (account) => {
    const document = await getConfiguration({ networkMode: "MAIN_NET", usePreviewData: false });
    useServerConfigStore.getState().setServerConfig(document);
    const transfer = await gaslessTransfer();
    const transferId = await new Promise((resolve, reject) => {
      executeTransferGasless({ ...transfer, onSubmitted: resolve }).catch(reject);
    });
    const { persist, getState } = useTransferGaslessFlowStore;
    await persist.whenLoaded();
    getState().setActive(account, {
      networkMode: "MAIN_NET",
      network: "ethereum",
      assetSymbol: "USDT",
      amount: "2",
      fromAddress: sender,
      toAddress: friend,
      estimatedFee: "0.5 USDT",
      createdAt: Date.now(),
      transferId,
    });
    await persist.flush();
  };
  window.leftovers = async () => [
    await readGaslessSubmission(transferSubmissionKey("MAIN_NET", "ethereum", sender)),
    JSON.parse(await storage.getItem("transfer-gasless-flow")).state.activeByAccount,
  ];`;

journey(
  "the wallet keeps tracking a relay transfer after the account is renamed and the app reloaded",
  async (scene) => {
    const { network, screenshot } = scene;
    const { transferRelay, evmNodes } = network.control;
    evmNodes.change({ welcomeCoins: false });
    const content = await pageScript(SCRIPT);
    const account = await savedAccount(scene, "Ada");
    const firstSaved: Record<string, string> = { "user-storage": userStorage([account]) };
    let name = "Ada";
    const outcomes = [
      ["FAILED", "The USDT-fee transfer failed. Try again"],
      ["EXPIRED", "This transfer request expired. Try again"],
      ["CONFIRMED", "Transaction Submitted"],
    ] as const;
    for (const [status, text] of outcomes) {
      const isFirst = status === "FAILED";
      const page = await pageWithStorage(scene, isFirst ? firstSaved : {});
      await page.addScriptTag({ content });
      if (isFirst) {
        const to = await page.evaluate<string>("sender");
        await evmNodes.pay({ to, amount: "9000000", token: "USDT" });
      }
      transferRelay.hold({ status: "APPROVAL_RESERVED" });
      if (status !== "CONFIRMED") transferRelay.endNext({ status });
      await page.evaluate(`send(${JSON.stringify(name)})`);

      await page.goto("/accountDetails");
      await passSplash(page);
      name += "x";
      await typeInto(page.getByRole("textbox", { name: "Account Name" }), name);
      await press(page, "Save");
      await see(page, "Save changes successfully");
      // Leaves time to save the new name on the device.
      await page.waitForTimeout(2000);
      await page.reload();
      await passSplash(page);
      // The notice shows only briefly, so start waiting for it before it can appear.
      const notice = see(page, text);
      transferRelay.hold();
      while (transferRelay.admitted().at(-1)?.status !== status) await page.waitForTimeout(100);
      await page.clock.fastForward(30_000);
      await notice;
      await pauseClock(page, 500);
      await screenshot(page, status.toLowerCase());
      await page.clock.resume();
      await page.close();
      const after = await pageWithStorage(scene, {});
      await after.addScriptTag({ content });
      const leftovers = JSON.stringify(await after.evaluate("leftovers()"));
      if (leftovers !== "[null,{}]")
        throw new Error(`The finished transfer left data on the device: ${leftovers}`);
      await after.close();
    }
    const paid = await transferRelay.paid();
    if (paid.length !== 1) throw new Error(`${paid.length} transfers were paid instead of one.`);
  },
);

const FRIEND = "0xde0B295669a9FD93d5F28D9Ec85E40f4cb697BAe";

/** A user with USDT on Ethereum but no ETH, so the relay takes its fee in USDT. */
async function openWithUsdt(scene: Scene): Promise<Page> {
  const { evmNodes } = scene.network.control;
  evmNodes.change({ welcomeCoins: false });
  const ada = await savedAccount(scene, "Ada");
  const page = await openWithStorage(scene, { "user-storage": userStorage([ada]) });
  const { ethereum } = await waitForWallets(page, "Ada");
  const to = ethereum!.address;
  await evmNodes.pay({ to, amount: "50000000", token: "USDT" });
  await evmNodes.pay({ to, amount: `50${"0".repeat(18)}`, token: "USDT", chain: "bsc" });
  return page;
}

async function fillForm(page: Page, amount: string) {
  await page.getByRole("tab", { name: "Other Assets" }).click();
  await press(page, "Send");
  await press(page, "Select Asset...");
  await page.getByRole("button", { name: "USDT Ethereum" }).click();
  await typeInto(page.getByLabel("Recipient's address"), FRIEND);
  await typeInto(page.getByLabel("Amount of USDT"), amount);
}

async function openSummary(page: Page, amount: string) {
  await fillForm(page, amount);
  await see(page, /^The network fee will be paid in USDT/);
  await press(page, "Send");
  await see(page, "Transaction summary");
}

const goBack = (page: Page) =>
  page.getByRole("button", { name: "Back", exact: true }).first().click();

/** Checks the amounts and fees of the relay's transfers on the chain. */
async function expectPaid({ network }: Scene, ...wanted: [amount: string, fee: string][]) {
  const paid = await network.control.transferRelay.paid();
  expectEqual(
    "Amounts and fees paid",
    paid.map(({ amount, fee }) => [amount, fee]),
    wanted,
  );
}

journey(
  "a relay fee that rises while the summary is open has to be confirmed again",
  async (scene) => {
    const { screenshot, network } = scene;
    const page = await openWithUsdt(scene);
    await openSummary(page, "5");
    await see(page, "5.5 USDT");
    network.control.transferRelay.change({ fee: "2500000" });
    await page.clock.fastForward(100_000);
    await confirm(page);
    await see(page, /^The account, order or fee has changed/);
    await see(page, "7.5 USDT");
    await screenshot(page, "changed");
    await expectPaid(scene);

    await confirm(page);
    await see(page, "Transaction Submitted");
    await expectPaid(scene, ["5000000", "2500000"]);
  },
);

journey(
  "a payment fails and can be retried if the app's code for it can't be loaded",
  async (scene) => {
    const { screenshot, context } = scene;
    const page = await openWithUsdt(scene);
    await openSummary(page, "5");
    await see(page, "5.5 USDT");
    const chunk = /sendThroughRelay/;
    await context.route(chunk, (route) => route.abort());
    await confirm(page);
    await see(page, "Transaction failed");
    await see(page, /^Network connection is unstable/);
    await screenshot(page, "missing-code");
    await press(page, "Back");
    await context.unroute(chunk);
    await confirm(page);
    await see(page, "Transaction Submitted");
    await expectPaid(scene, ["5000000", "500000"]);
  },
);

journey(
  "an interrupted relay transfer blocks other transfers, and is paid once when entered again",
  async (scene) => {
    const { screenshot, network } = scene;
    const page = await openWithUsdt(scene);
    await openSummary(page, "5");
    await see(page, "5.5 USDT");
    // Both attempts fail before the relay gets the transfer.
    network.control.next({ path: "/transfers", method: "POST", status: 503, times: 2 });
    await confirm(page);
    await see(page, /^A previous submission is unresolved/);
    await goBack(page);
    await typeInto(page.getByLabel("Amount of USDT"), "7");
    await press(page, "Send");
    await see(page, /^The previous transfer is still unconfirmed/);
    await press(page, "Resume previous transfer");
    await see(page, /^A previous submission is unresolved/);
    await page.reload();
    await passSplash(page);
    network.control.transferRelay.change({ fee: "2500000" });

    await openSummary(page, "6");
    await see(page, "8.5 USDT");
    await confirm(page);
    await see(page, /^The previous transfer is still unconfirmed/);
    await screenshot(page, "blocked");
    await press(page, "Resume previous transfer");
    await see(page, "5.5 USDT");
    await screenshot(page, "resumed");
    await goBack(page);
    await see(page, "8.5 USDT");
    await goBack(page);
    await screenshot(page, "form");
    await goBack(page);

    // The first transfer, entered again.
    await openSummary(page, "5");
    await see(page, "5.5 USDT");
    await confirm(page);
    await see(page, "Transaction Submitted");
    // The relay deducts its new fee from the confirmed total, so the recipient gets less.
    await expectPaid(scene, ["3000000", "2500000"]);
  },
);

journey(
  "a swap's deposit isn't paid at a relay fee that the user hasn't confirmed",
  async (scene) => {
    const { screenshot, network } = scene;
    const { transferRelay, swapRelay } = network.control;
    const page = await openWithUsdt(scene);
    await press(page, "Buy/Swap");
    await see(page, "Balance: 50 USDT");
    await typeInto(page.getByRole("textbox", { name: "You pay" }), "12");
    await screenshot(page, "1-form");
    await press(page, "Buy TOVI");
    await see(page, "12.5 USDT");
    transferRelay.change({ fee: "900000" });
    await confirm(page);
    await see(page, /^The USDT gas fee changed/);
    await screenshot(page, "2-from-the-form");

    // When reopened, the order shows what its deposit costs now.
    await page.goto("/");
    await passSplash(page);
    await page.getByRole("button", { name: /^View Details/ }).click();
    await see(page, "12.9 USDT");
    transferRelay.change({ fee: "1100000" });
    await confirm(page);
    await see(page, /^The account, order or fee has changed/);
    await see(page, "13.1 USDT");
    await screenshot(page, "3-reopened");
    expectEqual("Transfers accepted by the relay", transferRelay.admitted().length, 0);
    await confirm(page);
    await see(page, "Swap Progress");
    const [order] = swapRelay.orders();
    const deposits = await swapRelay.deposits({ id: order!.id });
    expectEqual(
      "Deposited amounts",
      deposits.map(({ amount }) => String(amount)),
      [`12${"0".repeat(18)}`],
    );
  },
);

journey("a payment re-entered while the relay processes it isn't paid twice", async (scene) => {
  const { screenshot, network } = scene;
  const { transferRelay } = network.control;
  const page = await openWithUsdt(scene);
  transferRelay.hold({ status: "RELAY_QUEUED" });
  await openSummary(page, "5");
  await see(page, "5.5 USDT");
  await confirm(page);
  // The wallet polls the transfer's status once it knows that the relay has it, and needs a moment to save that.
  const statusRequests = { path: "/transfers/", method: "GET" };
  while (network.control.calls(statusRequests).length === 0) await page.waitForTimeout(100);
  await page.waitForTimeout(1000);
  await page.reload();
  await passSplash(page);

  await openSummary(page, "5");
  await see(page, /^The previous transfer is still unconfirmed/);
  transferRelay.hold();
  while (transferRelay.admitted().at(-1)?.status !== "CONFIRMED") await page.waitForTimeout(100);
  await page.clock.fastForward(30_000);
  await see(page, "Transaction Submitted");
  await confirm(page);
  await see(page, /^This transfer may already be processed/);
  await screenshot(page, "finished");
  await expectPaid(scene, ["5000000", "500000"]);
});

journey("if there's only the v1 relay, the user's USDT is approved just once", async (scene) => {
  const { network } = scene;
  const { remoteConfig, evmNodes } = network.control;
  const answer = await fetch(`${network.origin}/net/app-data/ads/data.json`);
  const { otherAssets } = (await answer.json()) as { otherAssets: object };
  const members = { otherAssets: { ...otherAssets, gaslessV2MainnetRelayUrl: undefined } };
  remoteConfig.change({ document: "main", members });
  const page = await openWithUsdt(scene);
  const { ethereum } = await waitForWallets(page, "Ada");
  await evmNodes.pay({ to: ethereum!.address, amount: String(10n ** 18n) });
  const pay = async () => {
    await press(page, "Send");
    await see(page, "Total debited");
    await confirm(page);
    await see(page, "Transaction Submitted");
    await press(page, "Back to Wallet");
  };
  const countSigned = () => network.control.calls({ method: "eth_sendRawTransaction" }).length;
  const countRelayed = () => network.control.calls({ path: "/api/relay" }).length;

  await fillForm(page, "5");
  await see(page, /Gwei/);
  await pay();
  expectEqual(
    "Transactions sent by the wallet, and by the relay",
    [countSigned(), countRelayed()],
    [2, 0],
  );

  await fillForm(page, "6");
  await page.getByRole("switch", { name: "Pay fee in USDT?" }).click();
  await pay();
  expectEqual(
    "Transactions sent by the wallet, and by the relay",
    [countSigned(), countRelayed()],
    [2, 1],
  );
});
