/*
 * Checks the bridge between the main chain and layer 2, from reading a QR code to the memo that
 * arrives on the local chain. The bridge's own page creates a code, the wallet reads it from a
 * picture or a simulated scan, and the payment goes to the treasury address that the node reports.
 * The refusal journey builds its requests by hand, changing one member at a time, and ends by
 * checking that the treasury received nothing. The scanner's state matters between steps: some
 * errors close it, others leave it open.
 */
import type { Page } from "playwright-core";
import { journey } from "./journey";
import {
  openAndUnlock,
  savedAccount,
  savedLegacyAccount,
  userStorage,
  openWithStorage,
} from "./savedState";
import { passSplash, type Scene } from "./scene";
import { enterPasscode, expectEqual, openAlbum, press, scan, see, typeInto, unlock } from "./user";

const LAYER_2_ADDRESS = "0xde0B295669a9FD93d5F28D9Ec85E40f4cb697BAe";
const TILE = "(W)KELV";

/**
 * Asks the node for the address instead of fixing it here, since a request with another recipient
 * is refused, as the "kel0120677" case below shows. The first address in the list is used.
 */
const treasuryOf = async ({ origin }: Scene["network"]): Promise<string> => {
  const body = JSON.stringify({
    jsonrpc: "2.0",
    id: 1,
    method: "kelvsn_wkelvBridgeInfo",
    params: {},
  });
  const headers = { "x-api-key": "any" };
  const answer = await fetch(`${origin}/net/main/node/v2/public`, {
    method: "POST",
    body,
    headers,
  });
  const { result } = (await answer.json()) as { result: { kelvTreasuryAddresses: string[] } };
  return result.kelvTreasuryAddresses[0]!;
};

/** Returns the QR code from the bridge's page, as the user would save it. */
async function createCodeImage({ context, screenshot }: Scene, fields: Record<string, string>) {
  const site = await context.newPage();
  await site.goto("/net/main/bridge");
  for (const [label, text] of Object.entries(fields)) await typeInto(site.getByLabel(label), text);
  await press(site, "Create the QR code");
  await see(site, "Save the image");
  await screenshot(site, "page");
  // The picture is embedded in the page as a data URL, and its bytes are the Base64 text after the
  // comma: "data:image/gif;base64,AAAA" gives "AAAA".
  const src = await site.getByAltText("QR code").getAttribute("src");
  await site.close();
  return Buffer.from(src!.split(",")[1]!, "base64");
}

async function chooseImage(page: Page, buffer: Buffer) {
  const chooser = await openAlbum(page);
  await chooser.setFiles({ name: "bridge.gif", mimeType: "image/gif", buffer });
}

/** Searches the dialog only, since toasts have a "Close" button too. */
const closeScanner = (page: Page) =>
  page.getByRole("dialog", { name: "Scan QR" }).getByRole("button", { name: "Close" }).click();

journey("a bridge request is scanned from the settings and paid with its memo", async (scene) => {
  const { network, screenshot } = scene;
  const ada = await savedAccount(scene, "Ada");
  const treasury = await treasuryOf(network);
  const codeImage = await createCodeImage(scene, {
    Payer: ada.shortAddress,
    Recipient: LAYER_2_ADDRESS,
    Amount: "1.5",
  });
  const page = await openAndUnlock(scene, [ada]);
  await press(page, "Settings");
  await screenshot(page, "settings");
  await press(page, TILE);
  await screenshot(page, "scanner");

  // Text that isn't a request leaves the scanner open, so the picture can be chosen straight
  // afterwards.
  await scan(page, "Hello");
  await see(page, "Unable to parse this KELV Bridge QR code.");
  await screenshot(page, "no-request");
  await chooseImage(page, codeImage);
  // The wallet asks first, since the recipient isn't Ada's own layer-2 account.
  await press(page, "Cancel");
  await chooseImage(page, codeImage);
  await press(page, "Continue");
  // The amount of 1.5 plus the fee of 0.02.
  await see(page, "1.52 KELV");
  await screenshot(page, "summary");
  await press(page, "Continue");
  await press(page, "Confirm");
  await enterPasscode(page);
  await see(page, "Transfer Date");

  const paid = network.control.mainChain
    .payments({ address: treasury })
    .filter(({ amount }) => amount === "15000000");
  expectEqual("Payments to the bridge", paid.length, 1);
  // The memo is stored as hex, and its JSON text starts after the first 8 bytes. Parsing without
  // skipping them would fail.
  const memo = Buffer.from(paid[0]!.memo!, "hex").subarray(8).toString("utf8");
  // The value carries the amount's decimal digits with "0x" in front: 1.5 is 15000000 units, which
  // gives "0x15000000". It isn't converted to hexadecimal, which would give "0xe4e1c0".
  expectEqual("Memo", JSON.parse(memo), {
    from: ada.shortAddress,
    to: treasury,
    recipient: LAYER_2_ADDRESS,
    value: "0x15000000",
  });
});

journey("a bridge request that can't be paid says why, and nothing is paid", async (scene) => {
  const { network, screenshot } = scene;
  const ada = await savedAccount(scene, "Ada");
  const to = await treasuryOf(network);
  const page = await openAndUnlock(scene, [ada]);
  // A valid request by default. The members passed in come last, so they replace the defaults.
  const request = (members: object = {}) =>
    JSON.stringify({
      memo: { from: ada.shortAddress, to, recipient: LAYER_2_ADDRESS, value: "1", ...members },
    });
  // Reports the state at this moment without waiting, so call it only after `see` has confirmed
  // that the wallet has reacted.
  const isShown = () => page.getByRole("button", { name: "From Album" }).isVisible();
  await press(page, "Settings");

  await press(page, TILE);
  await scan(page, request({ from: to }));
  await see(page, "KELV account mismatch");
  await screenshot(page, "other-payer");
  await press(page, "OK");

  await press(page, TILE);
  await scan(page, request({ value: "99999999" }));
  await press(page, "Continue");
  await see(page, /[Ii]nsufficient/);
  expectEqual("The scanner is open", await isShown(), false);
  await screenshot(page, "too-little");

  await press(page, TILE);
  await scan(page, request({ to: "kel0120677" }));
  await see(page, "Unsupported KELV Bridge QR code.");
  expectEqual("The scanner is open", await isShown(), true);
  expectEqual(
    "The album button is disabled",
    await page.getByRole("button", { name: "From Album" }).isDisabled(),
    true,
  );
  await closeScanner(page);

  let respond: (() => void) | undefined;
  await page.route("**", async (route) => {
    // Only status requests are affected. They fail while `isDown` is true; after that, each one is
    // held until the test calls `respond`.
    if (!route.request().postData()?.includes("kelvsnp_status")) return route.continue();
    if (isDown) return route.fulfill({ status: 503 });
    await new Promise<void>((resolve) => (respond = resolve));
    return route.continue();
  });
  let isDown = true;
  await page.goto("/settingsPage");
  await passSplash(page);
  await unlock(page);
  await press(page, TILE);
  await scan(page, request());
  await press(page, "Continue");
  await see(page, "Network connection is unstable.");
  // If the user closes the scanner while the balance is loading, nothing is paid.
  isDown = false;
  await press(page, TILE);
  await scan(page, request());
  await press(page, "Continue");
  // `respond` is set once a status request is being held, which means that the balance is loading.
  // Closing the scanner any earlier would miss the moment that this step is about.
  while (!respond) await page.waitForTimeout(100);
  await closeScanner(page);
  respond();
  // A payment that doesn't happen can't be waited for, so the wallet gets a fixed time in which it
  // could wrongly go on.
  await page.waitForTimeout(1500);
  // Splitting "/settingsPage" at the slashes gives an empty string first, so the page's name is at
  // index 1.
  expectEqual("Current page", new URL(page.url()).pathname.split("/")[1], "settingsPage");
  expectEqual(
    "Payments to the bridge",
    network.control.mainChain.payments({ address: to }).length,
    0,
  );
});

journey("the settings of a legacy account don't offer the bridge", async (scene) => {
  const page = await openWithStorage(
    scene,
    {
      "user-storage": userStorage([await savedLegacyAccount(scene)]),
    },
    "/settingsPage",
  );
  await see(page, "DApps");
  expectEqual("Bridge tiles", await page.getByRole("button", { name: TILE }).count(), 0);
});
