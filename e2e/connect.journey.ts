import type { Page } from "playwright-core";
import {
  sendRequest,
  requestDialog,
  confirmRequest,
  connect,
  openDapp,
  SHIELDED_MS,
} from "./dappUser";
import { journey } from "./journey";
import { openAndUnlock, openWithStorage, savedAccount, userStorage } from "./savedState";
import { passSplash, type Scene } from "./scene";
import { enterPasscode, openAlbum, press, scan, see, typeInto, unlock } from "./user";

journey(
  "the explorer opens inside the wallet, and the wallet says why if the page can't be loaded",
  async (scene) => {
    const { context, network } = scene;
    const page = await openWithStorage(scene, {
      "user-storage": userStorage([await savedAccount(scene, "Ada")]),
    });
    await press(page, "Settings");
    await scene.screenshot(page, "tiles");
    await press(page, "Explorer");
    const site = page.frameLocator("iframe[title=Explorer]");
    await site.getByRole("link").first().click();
    await site.getByText(/^Transaction /).waitFor();
    await scene.screenshot(page, "transaction");

    const openMenu = () => press(page, "Options for this page");
    await openMenu();
    await scene.screenshot(page, "menu");
    await press(page, "Copy");
    const copied = await page.evaluate(() => navigator.clipboard.readText());
    if (copied !== `${network.origin}/net/main/explorer`)
      throw new Error(`"Copy" didn't copy the page's address, but ${copied}`);
    const outside = context.waitForEvent("page");
    await press(page, "Open in brower");
    await (await outside).getByText("Newest transactions").waitFor();
    await (await outside).close();
    await openMenu();
    await press(page, "Reload");
    await site.getByText("Newest transactions").waitFor();

    await context.setOffline(true);
    await openMenu();
    await press(page, "Reload");
    await see(page, "Network Connection Error");
    await scene.screenshot(page, "offline");
    await context.setOffline(false);
    await site.getByText("Newest transactions").waitFor();

    network.control.next({ path: "/net/main/explorer", status: 404 });
    await openMenu();
    await press(page, "Reload");
    await see(page, "Page Not Found");
    await scene.screenshot(page, "not-found");
    await press(page, "Back to home");
    await see(page, "Ada");

    // Going back goes through the page's own history first, then the app's.
    await press(page, "Settings");
    await press(page, "Telegram");
    const telegram = page.frameLocator("iframe[title=Telegram]");
    await telegram.getByText("Another page").click();
    await telegram.getByText("Newest transactions").waitFor();
    // Not `goBack`, which waits for the whole page to navigate.
    const back = () => page.evaluate(() => history.back());
    await back();
    await telegram.getByText("Another page").waitFor();
    const preferences = page.getByText("Preferences").filter({ visible: true }).first();
    for (let presses = 0; presses < 3 && !(await preferences.isVisible()); presses += 1) {
      await back();
      await page.waitForTimeout(1000);
    }
    await preferences.waitFor();
    await back();
    await page.getByRole("button", { name: "Ada, Select Account" }).waitFor();
  },
);

const REQUEST_KINDS = [
  "personal_sign",
  "eth_signTypedData_v4",
  "eth_sendTransaction",
  "Token transfer",
  "Unlimited approval",
  "Permit",
];

async function openConnectedDapp(scene: Scene) {
  const wallet = await openAndUnlock(scene, [await savedAccount(scene, "Ada")]);
  await openDapps(wallet);
  await see(wallet, "No active sessions");
  await scene.screenshot(wallet, "no-sessions");
  const dapp = await openDapp(scene);
  await connect(dapp, wallet);
  await scene.screenshot(wallet, "proposal");
  await wallet.waitForTimeout(SHIELDED_MS);
  await press(wallet, "Approve");
  await see(wallet, "Sample DApp");
  await dapp.getByText("Connected:").waitFor();
  await scene.screenshot(wallet, "session");
  return { wallet, dapp };
}

journey("a DApp connects and gets a response to each request", async (scene) => {
  const { wallet, dapp } = await openConnectedDapp(scene);
  for (const [index, kind] of REQUEST_KINDS.entries()) {
    await sendRequest(dapp, kind);
    await requestDialog(wallet).waitFor();
    await scene.screenshot(wallet, kind.replaceAll(" ", "-"));
    await confirmRequest(wallet, /transfer|approval|Transaction/.test(kind) ? "Confirm" : "Sign");
    if (kind !== "personal_sign") await enterPasscode(wallet);
    await dapp
      .getByText(/^(Signer|Receipt success)/)
      .nth(index)
      .waitFor();
  }
  await scene.screenshot(dapp, "dapp");
});

journey(
  "a DApp's requests can be rejected, and the DApp can be disconnected",
  async (scene) => {
    const { wallet, dapp } = await openConnectedDapp(scene);
    for (const [index, kind] of [...REQUEST_KINDS, "eth_sign", "eth_signTransaction"].entries()) {
      await sendRequest(dapp, kind);
      await requestDialog(wallet).waitFor();
      await wallet.waitForTimeout(SHIELDED_MS);
      if (kind === "Permit") await scene.screenshot(wallet, "permit");
      await requestDialog(wallet).getByRole("button", { name: "Close" }).click();
      await dapp
        .getByText(/^Failed/)
        .nth(index)
        .waitFor();
    }
    await press(wallet, "Disconnect, Sample DApp");
    await see(wallet, "No active sessions");
    await dapp.getByText("The wallet ended the session").waitFor();
  },
  { size: { width: 320, height: 568 } },
);

const RECIPIENT = `0x${"5".repeat(40)}`;
const VALUE = 10n ** 14n;
/** Converts coins to their smallest units, with 18 decimals. */
const unitsOf = (coins: string) => {
  const [whole = "", fraction = ""] = coins.split(".");
  return BigInt(whole + fraction.padEnd(18, "0"));
};

journey("a DApp's transaction never costs more than the maximum fee shown", async (scene) => {
  const { wallet, dapp } = await openConnectedDapp(scene);
  const { evmNodes } = scene.network.control;
  const from = await dapp.locator("#account").innerText();
  const requestTransaction = async (transaction: object) => {
    const request = { method: "eth_sendTransaction", params: [{ from, ...transaction }] };
    await typeInto(dapp.locator("#request"), JSON.stringify(request));
    await press(dapp, "Send request");
  };
  const readMaxFee = async () => {
    await requestDialog(wallet).getByText("Maximum fee").waitFor();
    const [, coins = ""] =
      /Maximum fee\s+([\d.]+) /.exec(await requestDialog(wallet).innerText()) ?? [];
    return unitsOf(coins);
  };
  let successCount = 0;
  const succeed = () =>
    dapp
      .getByText(/^Receipt success/)
      .nth(successCount++)
      .waitFor();

  for (const [chain, id] of [
    ["ethereum", "1"],
    ["vexa", "44001"],
  ] as const) {
    await dapp.getByLabel("Chain").selectOption(id);
    const readBalance = async () => {
      const body = { jsonrpc: "2.0", id: 1, method: "eth_getBalance", params: [from, "latest"] };
      const url = `${scene.network.origin}/net/main/${chain}`;
      const answer = await fetch(url, { method: "POST", body: JSON.stringify(body) });
      return BigInt(((await answer.json()) as { result: string }).result);
    };
    for (const terms of [{ gasPrice: "0x2540be400" }, {}]) {
      const before = await readBalance();
      await requestTransaction({ to: RECIPIENT, value: String(VALUE), ...terms });
      const maxFee = await readMaxFee();
      await scene.screenshot(wallet, `${chain}-${Object.keys(terms).join() || "default"}-fee`);
      await confirmRequest(wallet, "Confirm");
      // The chain's fees rise while the passcode is being typed.
      await evmNodes.changeFees({ chain, baseFee: String(1.8e9) });
      await enterPasscode(wallet);
      await succeed();
      const fee = before - (await readBalance()) - VALUE;
      if (fee <= 0n || fee > maxFee)
        throw new Error(
          `${fee} wei was paid in fees. Expected more than 0, and at most ${maxFee}.`,
        );
      await evmNodes.changeFees({ chain, baseFee: String(1e9) });
    }
  }

  // A transaction that needs an approval can't be confirmed until the approval is mined.
  const { token } = await dapp.evaluate(
    () =>
      (
        JSON.parse(document.getElementById("settings")!.textContent!) as {
          chains: Record<string, { token: string }>;
        }
      ).chains["44001"]!,
  );
  const word = (value: string) => value.replace("0x", "").toLowerCase().padStart(64, "0");
  evmNodes.holdBlocks({ chain: "vexa", hold: true });
  await requestTransaction({ to: token, data: `0x095ea7b3${word(from)}${word("5")}` });
  await confirmRequest(wallet, "Confirm");
  await enterPasscode(wallet);
  await requestDialog(wallet).waitFor({ state: "detached" });
  await requestTransaction({
    to: token,
    data: `0x23b872dd${word(from)}${word(RECIPIENT)}${word("5")}`,
  });
  await see(wallet, /transfer amount exceeds allowance/);
  await scene.screenshot(wallet, "approval-pending");
  const button = requestDialog(wallet).getByRole("button", { name: "Confirm" });
  if (await button.isEnabled()) throw new Error("A transaction that would fail can be confirmed.");
  evmNodes.holdBlocks({ chain: "vexa", hold: false });
  await evmNodes.mine({ chain: "vexa" });
  await wallet.clock.runFor(10_000);
  await readMaxFee();
  await button.click();
  await enterPasscode(wallet);
  successCount += 1;
  await succeed();
});

const openDapps = async (wallet: Page) => {
  await press(wallet, "Settings");
  await press(wallet, "DApps");
};

const leaveSettings = async (wallet: Page) => {
  await see(wallet, "Preferences");
  await press(wallet, "Back");
};

const switchAccount = async (wallet: Page, from: string, to: string) => {
  await press(wallet, `${from}, Select Account`);
  await wallet.getByRole("button", { name: new RegExp(`^${to}, KELV`) }).click();
  await wallet.getByRole("button", { name: `${to}, Select Account` }).waitFor();
};

journey("a DApp can't use another account, and no request is carried out twice", async (scene) => {
  const { context, network } = scene;
  const externalUrls: string[] = [];
  context.on("request", (request) => {
    const url = new URL(request.url());
    if (url.protocol.startsWith("http") && url.hostname !== "localhost")
      externalUrls.push(url.href);
  });
  const accounts = [await savedAccount(scene, "Ada"), await savedAccount(scene, "Bea")];
  const wallet = await openAndUnlock(scene, accounts);
  await openDapps(wallet);
  const dapp = await openDapp(scene);

  // The user connects by saving the DApp's QR code as an image.
  await press(dapp, "Connect a wallet");
  const imageBytes = await dapp.evaluate(async () => {
    const image = document.querySelector<HTMLImageElement>("#code")!;
    while (!image.src) await new Promise((resolve) => setTimeout(resolve, 50));
    return [...new Uint8Array(await (await fetch(image.src)).arrayBuffer())];
  });
  await press(wallet, "Scan QR to connect DApp");
  const chooser = await openAlbum(wallet);
  await chooser.setFiles({ name: "a.gif", mimeType: "image/gif", buffer: Buffer.from(imageBytes) });
  await wallet.getByRole("dialog", { name: "DApp wants to connect" }).waitFor();
  await wallet.waitForTimeout(SHIELDED_MS);
  await press(wallet, "Approve");
  await dapp.getByText("Connected:").waitFor();

  // The request is for Ada's account, but Bea's is in use.
  await press(wallet, "Back");
  await leaveSettings(wallet);
  await switchAccount(wallet, "Ada", "Bea");
  await openDapps(wallet);
  await sendRequest(dapp, "eth_sendTransaction");
  await see(wallet, /for a different account/);
  await scene.screenshot(wallet, "another-account");
  await wallet.waitForTimeout(SHIELDED_MS);
  await requestDialog(wallet).getByRole("button", { name: "Back" }).click();
  await leaveSettings(wallet);
  await switchAccount(wallet, "Bea", "Ada");
  await openDapps(wallet);

  // Without the passcode, the request stays open.
  await confirmRequest(wallet, "Confirm");
  await wallet.getByRole("textbox", { name: "Enter Passcode" }).waitFor();
  await scene.screenshot(wallet, "passcode");
  await wallet.keyboard.press("Escape");
  await wallet.getByRole("textbox", { name: "Enter Passcode" }).waitFor({ state: "detached" });

  // The chain accepts the transaction, but the response is lost. Then the page is reloaded.
  network.control.next({ method: "eth_sendRawTransaction", drop: true });
  await requestDialog(wallet).getByRole("button", { name: "Confirm" }).click();
  await enterPasscode(wallet);
  await see(wallet, "Transaction still under processing");
  await scene.screenshot(wallet, "unconfirmed");
  await wallet.reload();
  await passSplash(wallet);
  await unlock(wallet);
  await dapp.getByText(/^Receipt success/).waitFor();
  const sent = network.control.calls({ method: "eth_sendRawTransaction" }).length;
  if (sent !== 1) throw new Error(`The transaction was sent ${sent} times.`);

  // Two requests at the same time and a double click: only one is signed.
  await press(dapp, "personal_sign");
  await press(dapp, "Send twice");
  await requestDialog(wallet).waitFor();
  await wallet.waitForTimeout(SHIELDED_MS);
  await requestDialog(wallet).getByRole("button", { name: "Sign" }).dblclick();
  await dapp.getByText(/^Signer/).waitFor();
  await wallet.waitForTimeout(1000);
  if ((await dapp.getByText(/^Signer/).count()) !== 1)
    throw new Error("Both requests were signed.");
  // The first request's dialog stays open until the relay confirms the response, which may be after the DApp has
  // received it.
  await requestDialog(wallet).getByRole("button", { name: "Sign" }).waitFor();
  await wallet.keyboard.press("Escape");
  await dapp.getByText(/^Failed personal_sign/).waitFor();

  // The wallet doesn't support this chain.
  await dapp.getByLabel("Chain").selectOption("137");
  await sendRequest(dapp, "eth_signTransaction");
  await confirmRequest(wallet, "Confirm");
  await see(wallet, "Unsupported chain");
  await dapp.getByText(/^Failed eth_signTransaction/).waitFor();

  // The DApp disconnects while the user is reading its request.
  await sendRequest(dapp, "personal_sign");
  await requestDialog(wallet).waitFor();
  await press(dapp, "Disconnect");
  await see(wallet, "No active sessions");
  await requestDialog(wallet).waitFor({ state: "detached" });

  network.control.connectRelay.outage({ down: true });
  await press(wallet, "Scan QR to connect DApp");
  await scan(wallet, `wc:${"7f".repeat(32)}@2?relay-protocol=irn&symKey=${"58".repeat(32)}`);
  await see(wallet, "Pairing failed");
  await scene.screenshot(wallet, "relay-down");
  if (externalUrls.length > 0)
    throw new Error(`The wallet sent requests to other machines: ${externalUrls.join()}`);
});
