import { encodeQR } from "qr";
import { createTestWallet } from "../localnet/testWallet";
import { journey } from "./journey";
import { openWithStorage, savedAccount, userStorage } from "./savedState";
import { press, scan, see, typeInto } from "./user";

const EVM_ADDRESS = "0xde0B295669a9FD93d5F28D9Ec85E40f4cb697BAe";

journey(
  "a contact can be added on several chains, found, chosen for a payment, edited, and deleted",
  async (scene) => {
    const { screenshot, network } = scene;
    const { shortAddress } = await createTestWallet(network);
    const page = await openWithStorage(scene, {
      "user-storage": userStorage([await savedAccount(scene, "Ada")]),
    });
    const add = async (chain: string, nickname: string, address: string) => {
      await press(page, "Add Contact");
      await page.getByRole("radio", { name: chain }).click();
      await typeInto(page.getByLabel("Nickname"), nickname);
      await typeInto(page.getByLabel("Wallet Address"), address);
    };
    await press(page, "Settings");
    await press(page, "Address Book");
    await add("Ethereum", "Dave", EVM_ADDRESS);
    await page.getByRole("checkbox", { name: "BSC" }).click();
    await screenshot(page, "several-chains");
    await press(page, "Add Contact");
    await see(page, "Saved to Ethereum, Vexa");

    // An invalid address can't be saved.
    await add("Norvane", "Carol", EVM_ADDRESS);
    await press(page, "Add Contact");
    await see(page, "Invalid recipient's address");
    await screenshot(page, "wrong-address");
    // Some messengers wrap copied text in invisible characters.
    await typeInto(page.getByLabel("Wallet Address"), "");
    await page.keyboard.insertText(`\u2068${shortAddress}\u2069`);
    await press(page, "Add Contact");
    await screenshot(page, "book");

    await typeInto(page.getByLabel("Search name or address"), "aro");
    await press(page, `Carol, ${shortAddress}`);
    await screenshot(page, "contact");
    const [image] = await Promise.all([page.waitForEvent("download"), press(page, "Save QR")]);
    if (!image.suggestedFilename().endsWith(".png"))
      throw new Error("The QR code wasn't saved as an image.");
    await press(page, "Send to Carol");
    await see(page, "Send KELV");
    await see(page, "Carol");
    await press(page, "Back");

    await press(page, "Edit Contact");
    await typeInto(page.getByLabel("Nickname"), "Caroline");
    await press(page, "Save");
    await see(page, "Send to Caroline");
    await press(page, "Delete");
    await screenshot(page, "delete");
    await page.getByRole("dialog").getByRole("button", { name: "Delete" }).click();
    await see(page, "No contacts found");
  },
);

journey("a payment can be started by scanning an address or a bridge request", async (scene) => {
  const { context, screenshot, network } = scene;
  const { shortAddress: recipient } = await createTestWallet(network);
  const ada = await savedAccount(scene, "Ada");
  await context.route("**", (route) =>
    route.request().postData()?.includes("kelvsnp_status")
      ? route.fulfill({ status: 503 })
      : route.continue(),
  );
  const page = await openWithStorage(scene, { "user-storage": userStorage([ada]) });

  await press(page, "Scan QR");
  await scan(page, "Hello");
  await see(page, "Unrecognized QR code");
  await press(page, "Back");

  const value = "0.57";
  const memo = { from: ada.shortAddress, to: recipient, recipient: EVM_ADDRESS, value };
  const bridgeCode = JSON.stringify({ memo });
  await press(page, "Scan QR");
  await scan(page, bridgeCode);
  await see(page, /^This will transfer funds to Vexa account: 0xde0B2956...7BAe|Vexa account/);
  await screenshot(page, "another-account");
  await press(page, "Continue");
  // While the balance is unknown, the wallet must not call it insufficient.
  await see(page, "Network connection is unstable.");
  await press(page, "OK");

  await context.unroute("**");
  await press(page, "Scan QR");
  await scan(page, bridgeCode);
  await press(page, "Continue");
  await see(page, "0.59 KELV");
  await screenshot(page, "bridge");
  await page.goBack();

  await press(page, "Scan QR");
  await screenshot(page, "scanner");
  await scan(page, recipient);
  await page.getByLabel("Recipient's address").waitFor();
  const filled = await page.getByLabel("Recipient's address").inputValue();
  if (filled !== recipient) throw new Error("The form doesn't contain the scanned address.");
});

journey(
  "a QR code scanned with the camera fills in the form, and the recipient can be saved as a contact",
  async (scene) => {
    const { context, screenshot, network } = scene;
    const { shortAddress: recipient } = await createTestWallet(network);
    const squares = encodeQR(recipient, "raw", { border: 4 });
    // Only the camera's image is fake. Everything else is the browser's own.
    await context.addInitScript((rows: boolean[][]) => {
      // Pages without a secure origin have no access to cameras.
      if (!navigator.mediaDevices) return;
      navigator.mediaDevices.getUserMedia = async () => {
        const canvas = document.createElement("canvas");
        canvas.width = canvas.height = 720;
        const canvasContext = canvas.getContext("2d")!;
        const size = canvas.width / rows.length;
        setInterval(() => {
          canvasContext.fillStyle = "white";
          canvasContext.fillRect(0, 0, canvas.width, canvas.height);
          canvasContext.fillStyle = "black";
          rows.forEach((row, y) =>
            row.forEach(
              (dark, x) => dark && canvasContext.fillRect(x * size, y * size, size + 1, size + 1),
            ),
          );
        }, 50);
        return canvas.captureStream();
      };
    }, squares);
    const accounts = await Promise.all(["Ada", "Bo"].map((name) => savedAccount(scene, name)));
    const page = await openWithStorage(scene, { "user-storage": userStorage(accounts) }, "/send");

    await press(page, "Address book");
    await screenshot(page, "picker");
    await press(page, `Bo, ${accounts[1]!.shortAddress}`);
    await press(page, "Scan QR");
    // The scanner may have closed before the test can see it, so wait for its result.
    await page.waitForFunction(
      (address) =>
        [...document.querySelectorAll("textarea")].some(({ value }) => value === address),
      recipient,
    );
    await page.getByRole("dialog").waitFor({ state: "detached" });

    await typeInto(page.getByLabel("Amount of KELV"), "1");
    for (const step of ["Send", "Continue", "Confirm", "Yes"]) await press(page, step);
    await typeInto(page.getByLabel("Nickname"), "Carol");
    await screenshot(page, "nickname");
    await press(page, "Confirm");
    await see(page, "Saved to Norvane address book.");
    await screenshot(page, "saved");
  },
);
