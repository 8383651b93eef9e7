import type { Page } from "playwright-core";
import { encodeQR } from "qr";
import { journey } from "./journey";
import { openWith, savedAccount, userStorage } from "./savedState";
import { press, see } from "./user";

const FRIEND = "0xde0B295669a9FD93d5F28D9Ec85E40f4cb697BAe";

/** Reads a code from a picture of it. */
async function scan(page: Page, text: string) {
  const buffer = Buffer.from(encodeQR(text, "gif", { scale: 6 }));
  const [chooser] = await Promise.all([
    page.waitForEvent("filechooser"),
    press(page, "From Album"),
  ]);
  await chooser.setFiles({ name: "code.gif", mimeType: "image/gif", buffer });
}

journey("ether goes to an address that was scanned", async (scene) => {
  const { look, network } = scene;
  const ada = await savedAccount(scene, "Ada");
  const page = await openWith(scene, { "user-storage": userStorage([ada]) });
  await page.clock.runFor(3000);
  await press(page, "Scan QR");
  await scan(page, `ethereum:${FRIEND}@1`);
  await see(page, "Select Asset");
  await look(page, "assets");
  await page.getByRole("button", { name: "ETH Ethereum" }).click();
  await page.clock.runFor(1000);
  await look(page, "form");
  await page.getByLabel("Amount of ETH").pressSequentially("0.25");
  await page.clock.runFor(3000);
  await see(page, /Gwei/);
  await look(page, "filled");
  await press(page, "Send");
  await see(page, "Total debited");
  await page.clock.runFor(2000);
  await look(page, "summary");
  await press(page, "Continue");
  await page.clock.runFor(1000);
  await look(page, "last-word");
  await press(page, "Confirm");
  await see(page, "Transaction Submitted");
  await see(page, "0.25");
  await look(page, "result");
  const sent = network.control.calls({ method: "eth_sendRawTransaction" });
  if (sent.length !== 1) throw new Error(`${sent.length} transfers were sent.`);
  await press(page, "Back to Wallet");
});
