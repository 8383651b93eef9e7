/*
 * Drives the wallet's send screens for ether, BTC, ZEC and USDT in a browser, against a network
 * that the tests steer through `network.control`. Each journey stores the account "Ada" before the
 * page opens, fills in the form, and compares what the screen shows with what reached the network.
 * Delays, errors and fee changes are set up just before the step that should meet them, so moving
 * such a line past its press or clock jump changes what is tested. Waits for a text such as the
 * fee also mark the moment when the form is ready for the next press.
 */
import type { Page } from "playwright-core";
import { journey } from "./journey";
import { openWithStorage, savedAccount, waitForWallets, userStorage } from "./savedState";
import { passSplash, type Scene } from "./scene";
import { confirm, expectEqual, payAfterDeploy, press, scan, see, typeInto } from "./user";

const FRIEND = "0xde0B295669a9FD93d5F28D9Ec85E40f4cb697BAe";
const BITCOIN_FRIEND = "bc1qrcl29p79agjrjnd2quk2s9u9jypu4lr3p7cjle";
const ZCASH_FRIEND = "t1VmmGiyjVNeCjxDZzg7vZmd99WyzVby9yC";

async function openHome(scene: Scene): Promise<Page> {
  const account = await savedAccount(scene, "Ada");
  const page = await openWithStorage(scene, { "user-storage": userStorage([account]) });
  await page.getByRole("tab", { name: "Other Assets" }).click();
  return page;
}

/**
 * `asset` only has to be part of the button's accessible name, since Playwright matches a plain
 * string as a substring and ignores case.
 */
async function openForm(page: Page, asset: string) {
  await press(page, "Send");
  await press(page, "Select Asset...");
  await page.getByRole("button", { name: asset }).click();
}

/**
 * Without `exact`, "Back" would also match "Back to Wallet" and "Backup". `first()` is there
 * because Playwright refuses to click a locator that matches several elements.
 */
const goBack = (page: Page) =>
  page.getByRole("button", { name: "Back", exact: true }).first().click();

journey("ether can be sent to a scanned address", async (scene) => {
  const { screenshot, network } = scene;
  const ada = await savedAccount(scene, "Ada");
  const page = await openWithStorage(scene, { "user-storage": userStorage([ada]) });
  await press(page, "Scan QR");
  // The number after "@" is the chain ID. 1 is Ethereum, and 56, used further down, is BSC.
  await scan(page, `ethereum:${FRIEND}@1`);
  await see(page, "$3,450");
  await screenshot(page, "assets");
  await page.getByRole("button", { name: "ETH Ethereum" }).click();
  await typeInto(page.getByLabel("Amount of ETH"), "0.25");
  await see(page, /Gwei/);
  await screenshot(page, "form");
  await press(page, "Send");
  // The amount plus the fee: 0.25 + 0.000042 ETH. The 21,000 gas of a plain ether transfer at 2
  // Gwei each make 42,000 Gwei.
  await see(page, "0.250042 ETH");
  await screenshot(page, "summary");
  await payAfterDeploy(page);
  await screenshot(page, "result");
  const sent = network.control.calls({ method: "eth_sendRawTransaction" });
  if (sent.length !== 1) throw new Error(`${sent.length} transfers were sent instead of one.`);
  await press(page, "Back to Wallet");

  // The full balance can still be sent if the gas price rises after "Max" was pressed.
  await openForm(page, "ETH Ethereum");
  await typeInto(page.getByLabel("Recipient's address"), FRIEND);
  await see(page, /Gwei/);
  await press(page, "Max");
  // The new base fee is 1.4 Gwei. The 50,400 Gwei awaited next are 21,000 gas at 2.4 Gwei, so 1
  // Gwei per gas comes on top of the base fee. Pressing "Send" before that text appears could
  // still use the old fee.
  await network.control.evmNodes.changeFees({ baseFee: "1400000000" });
  await see(page, /50400 Gwei/);
  await press(page, "Send");
  await screenshot(page, "all");
  await confirm(page);
  await see(page, "Transaction Submitted");
  await press(page, "Back to Wallet");

  // If the user switches to a different network than the QR code's, the scanned address is removed.
  await press(page, "Send");
  const recipient = page.getByLabel("Recipient's address");
  await press(page, "Scan QR");
  await scan(page, `ethereum:${FRIEND}@56`);
  // Matches names such as "USDT BSC" in the asset list, but not the form's own "ETH · Ethereum"
  // button, because of the dot.
  const assets = page.getByRole("button", { name: /^[A-Z]+ (BSC|Ethereum)$/ });
  await assets.first().waitFor();
  await screenshot(page, "assets-for-code");
  expectEqual("First asset offered", await assets.first().getAttribute("aria-label"), "USDT BSC");
  await press(page, "ETH Ethereum");
  await see(page, "ETH · Ethereum");
  // `inputValue` reads the field once and doesn't wait for a certain value, so the form must
  // already show the new network, which the line above ensures.
  expectEqual("Recipient after switching networks", await recipient.inputValue(), "");
  await press(page, "ETH · Ethereum");
  await press(page, "ZEC Zcash");
  await press(page, "Scan QR");
  await scan(page, `zcash:${ZCASH_FRIEND}?amount=0.125`);
  await page.getByText(ZCASH_FRIEND).waitFor();
  expectEqual(
    "Amount from the QR code",
    await page.getByLabel("Amount of ZEC").inputValue(),
    "0.125",
  );
});

journey(
  "a transfer whose response is lost can be resumed after a reload, and is sent only once",
  async (scene) => {
    const { screenshot, network } = scene;
    const page = await openHome(scene);
    await openForm(page, "BTC Bitcoin");
    await typeInto(page.getByLabel("Recipient's address"), BITCOIN_FRIEND);
    await press(page, "Max");
    await see(page, "4.05 sat/vB");

    // While the outputs are slow to load, the button shows that the press was registered.
    const { bitcoin } = (await waitForWallets(page, "Ada")) as { bitcoin: { address: string } };
    const addressPath = `/bitcoin/address/${bitcoin.address}`;
    // The three seconds keep the button in its loading state long enough to be seen.
    network.control.next({ path: `${addressPath}/utxo`, delay: 3000 });
    await press(page, "Send");
    await page.getByTestId("button-loading").waitFor();
    await see(page, "Total debited");
    await goBack(page);

    // A balance that arrives while a press is being handled doesn't undo it.
    const pressDuringDeposit = async (button: string, amount: string) => {
      network.control.bitcoin.pay({ to: bitcoin.address, amount });
      network.control.next({ path: `${addressPath}/utxo`, delay: 6000, times: 4 });
      // The balance takes 2 seconds and the outputs take 6, so the new balance lands while the
      // press is still waiting for outputs. With equal delays, the two wouldn't overlap in this
      // order.
      network.control.next({ path: addressPath, delay: 2000 });
      // Jumping the page's clock makes its timers due, so the wallet asks for the balance again
      // without a real wait of 30 seconds.
      await page.clock.fastForward(30_000);
      await press(page, button);
    };
    await pressDuringDeposit("Max", "1000000");
    // Only the start of the amount is compared, which leaves the last digits, and so the exact
    // fee, open.
    await page.locator("input").and(page.locator("[value^='0.0449']")).waitFor();
    await see(page, "4.05 sat/vB");
    await pressDuringDeposit("Send", "2000000");
    await see(page, "Total debited");
    // The same filter picks the request to drop and counts the broadcasts at the end.
    const broadcast = { path: "/bitcoin/tx", method: "POST" };
    network.control.next({ ...broadcast, drop: true });
    await confirm(page);
    await see(page, "Transaction still under processing");
    await screenshot(page, "unconfirmed");

    // A reload clears the page's memory, so the wallet can offer to resume only what it has
    // stored.
    await page.reload();
    await passSplash(page);
    await page.getByRole("tab", { name: "Other Assets" }).click();
    await openForm(page, "BTC Bitcoin");
    await typeInto(page.getByLabel("Recipient's address"), BITCOIN_FRIEND);
    await typeInto(page.getByLabel("Amount of BTC"), "0.002");
    await see(page, "4.05 sat/vB");
    // Keeps the press of "Send" pending while the earlier transfer is resumed. The 5-second wait
    // below must stay longer than this delay, or the check would run before the late result could
    // interfere.
    network.control.next({ path: `${addressPath}/utxo`, delay: 3000 });
    await press(page, "Send");
    await press(page, "Resume previous transfer");
    // The earlier press of "Send" is still being handled, and must not replace this summary with its own.
    await page.waitForTimeout(5000);
    await see(page, /^A previous submission is unresolved/);
    await screenshot(page, "resumed");
    await confirm(page);
    // The transfer may already be mined.
    await see(page, /Waiting for confirmation|Transaction Submitted/);
    // Counts over the whole journey, so the first confirmation and the resumed one may add up to
    // just one POST.
    const sent = network.control.calls(broadcast);
    if (sent.length !== 1) throw new Error(`${sent.length} transfers were sent instead of one.`);
  },
);

journey(
  "without ether, the fee of a USDT transfer is paid in USDT; a reload hides the recovery phrase again",
  async (scene) => {
    const { screenshot, network } = scene;
    network.control.evmNodes.change({ welcomeCoins: false });
    const page = await openHome(scene);
    await press(page, "Receive");
    await screenshot(page, "addresses");
    await press(page, "Receive Ethereum");
    await screenshot(page, "code");
    const dialog = page.getByRole("dialog");
    // Taking the address from the dialog means that the deposit below arrives only if the receive
    // screen shows the account's real address.
    const address = /0x[0-9a-f]{40}/i.exec((await dialog.textContent()) ?? "")?.[0] ?? "";
    await press(page, "Close");
    await goBack(page);

    await network.control.evmNodes.pay({ to: address, amount: "50000000", token: "USDT" });
    // Two failed checks leave the form not knowing whether USDT can pay the fee. The later jump of
    // 15 seconds lets it ask again.
    network.control.next({ path: "/eligibility", status: 503, times: 2 });
    await openForm(page, "USDT Ethereum");
    await typeInto(page.getByLabel("Recipient's address"), FRIEND);
    await press(page, "Max");
    // A trial click fails if something else covers the text.
    await page.getByText(/^Could not check USDT fee eligibility/).click({ trial: true });
    await screenshot(page, "fee-unknown");
    await page.clock.fastForward(15_000);
    await see(page, /^The network fee will be paid in USDT/);
    await screenshot(page, "forced");
    const amount = page.getByLabel("Amount of USDT");
    // "Max" was pressed before the fee was known, so the amount has to shrink afterward: 50 USDT
    // minus a fee of 0.5. The summary then shows the full 50 again as the total.
    expectEqual("The amount after the fee", await amount.inputValue(), "49.5");
    await press(page, "Send");
    await see(page, "50 USDT");
    await confirm(page);
    await see(page, "Submitting your transaction");
    await screenshot(page, "progress");
    await see(page, "Transaction Submitted");
    await press(page, "Back to Wallet");

    await press(page, "Manage");
    await page.getByRole("switch", { name: "ZEC" }).click();
    await screenshot(page, "manage");
    await goBack(page);
    await press(page, "Settings");
    await press(page, "Backup");
    await see(page, "Recovery secret");
    await screenshot(page, "backup");
    // The reload happens while the phrase is on the screen, since that is when the page could come
    // back with it still open.
    await page.reload();
    await passSplash(page);
    if (await page.getByText("Recovery secret").isVisible())
      throw new Error("The recovery phrase is visible again after a reload.");
  },
);
