import type { Page } from "playwright-core";
import decodeQR from "qr/decode.js";
import { journey } from "./journey";
import { openWithStorage, savedAccount, userStorage } from "./savedState";
import type { Scene } from "./scene";
import { press, see } from "./user";

/** Ada's home screen, with a pending payment to her. Blocks are only mined on request. */
async function openHome(scene: Scene) {
  const { mainChain } = scene.network.control;
  mainChain.change({ network: "main", blockSeconds: 86_400 });
  const account = await savedAccount(scene, "Ada");
  mainChain.pay({ to: account.shortAddress, amount: "15000000" });
  const page = await openWithStorage(scene, { "user-storage": userStorage([account]) });
  await see(page, "Transactions");
  return { page, account };
}

journey("hiding balances also hides amounts on the coin and transaction screens", async (scene) => {
  const { page } = await openHome(scene);
  await see(page, "Receiving 1.5 KELV");
  await scene.screenshot(page, "home");
  /** Amounts that this wallet holds or moves, in coins or dollars. Prices and fees don't count. */
  const hasAmount = async () =>
    /1,00[01]|[+-]\d|\b1\.5\b|≈ \$\d|\b(500|625)\b/.test(await page.locator("#root").innerText());
  if (!(await hasAmount())) throw new Error("The home screen shows no amounts.");
  await page.getByRole("switch", { name: "Hide balance" }).click();
  const expectHidden = async (where: string) => {
    await see(page, "****");
    await scene.screenshot(page, where);
    if (await hasAmount()) throw new Error(`An amount is visible on this screen: ${where}`);
  };
  await see(page, "$****");
  await see(page, "Receiving **** KELV");
  await see(page, "$0.1250");
  await expectHidden("hidden-home");

  await press(page, /^KELV, /);
  await see(page, "≈ $****");
  await expectHidden("hidden-coin");
  await press(page, /^Receiving .*TXID/);
  await see(page, "Unconfirmed");
  await expectHidden("hidden-transaction");

  scene.network.control.mainChain.mine();
  await page.clock.fastForward(5000);
  await see(page, "Success");
  const explorer = scene.context.waitForEvent("page");
  await press(page, "View on Explorer");
  await (await explorer).waitForURL(/\/tx\/0x[0-9a-f]{64}$/);
});

journey("the user can reload a history that failed to load", async (scene) => {
  scene.network.control.next({ method: "kelvsnp_transactionHistory", status: 503 });
  const { page } = await openHome(scene);
  await see(page, "Network Connection Error");
  await scene.screenshot(page, "failed");
  await press(page, "Retry");
  await see(page, "TXID:");
  if (await page.getByText("Network Connection Error").isVisible())
    throw new Error("The error is still shown after a successful retry.");
});

/** The text of the QR code in an image that the app has exported. */
async function readCode(page: Page, png: Buffer): Promise<string> {
  const { width, height, pixels } = await page.evaluate(async (base64) => {
    const image = await createImageBitmap(
      await (await fetch(`data:image/png;base64,${base64}`)).blob(),
    );
    const canvas = new OffscreenCanvas(image.width, image.height).getContext("2d");
    canvas?.drawImage(image, 0, 0);
    const { data } = canvas!.getImageData(0, 0, image.width, image.height);
    let text = "";
    for (let index = 0; index < data.length; index += 4)
      text += (data[index] ?? 0) > 127 ? "1" : "0";
    return { width: image.width, height: image.height, pixels: text };
  }, png.toString("base64"));
  const data = Uint8Array.from({ length: 3 * pixels.length }, (_, index) =>
    pixels[Math.floor(index / 3)] === "1" ? 255 : 0,
  );
  return decodeQR({ width, height, data });
}

journey(
  "an address shows once it's registered, and its QR code can be downloaded and read",
  async (scene) => {
    const { page, account } = await openHome(scene);
    scene.network.control.next({ path: "/nns/v1/register", status: 503, times: 4 });
    await press(page, "Receive");
    await see(page, "Preparing address...");
    const failure = page.getByRole("button", { name: "Try Again" });
    while (!(await failure.isVisible())) await page.clock.runFor(1000);
    await scene.screenshot(page, "not-registered");
    await failure.click();
    await see(page, "Share this QR to receive KELV");
    await page.getByRole("dialog").waitFor({ state: "detached" });
    await scene.screenshot(page, "receive");

    const download = page.waitForEvent("download");
    await press(page, "Download");
    await see(page, "Download successfully");
    const chunks: Buffer[] = [];
    for await (const chunk of await (await download).createReadStream())
      chunks.push(chunk as Buffer);
    const read = await readCode(page, Buffer.concat(chunks));
    if (read !== account.shortAddress)
      throw new Error(`The QR code doesn't contain the account's address, but ${read}`);
  },
);
