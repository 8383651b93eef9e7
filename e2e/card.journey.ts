import type { Page } from "playwright-core";
import { journey } from "./journey";
import { openWith, savedAccount, userStorage } from "./savedState";
import type { Scene } from "./scene";
import { press, see } from "./user";

/** A picture of a document, in a size that needs no shrinking. */
const PHOTO = {
  name: "passport.png",
  mimeType: "image/png",
  buffer: Buffer.from(
    "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==",
    "base64",
  ),
};

const openTab = (page: Page) => page.getByRole("tab", { name: "Card", exact: true }).click();

async function signIn({ network }: Pick<Scene, "network">, page: Page, email: string) {
  await page.getByRole("textbox", { name: "Email address" }).fill(email);
  await press(page, "Send code");
  const code = page.getByRole("textbox", { name: "One-time code" });
  await code.waitFor();
  const [letter] = network.control.mail.read({ to: email });
  await code.pressSequentially(/\d{6}/.exec(letter?.text ?? "")?.[0] ?? "");
  await press(page, "Bind email");
}

/** Opens a field's choice and takes the entry. */
async function choose(page: Page, field: string, entry: string | RegExp) {
  await press(page, new RegExp(`^${field}, `));
  await page.getByRole("dialog").getByRole("radio", { name: entry }).click();
}
/** The same in a list that is too long to be all there. */
async function search(page: Page, field: string, entry: string) {
  await press(page, new RegExp(`^${field}, `));
  await page.getByRole("textbox", { name: "Search country" }).pressSequentially(entry);
  await page.getByRole("radio", { name: entry }).first().click();
}
const pickDate = async (page: Page, field: string, year: string) => {
  await press(page, new RegExp(`^${field}`));
  const sheet = page.getByRole("dialog");
  await sheet.getByRole("radio", { name: year, exact: true }).click();
  await sheet.getByRole("button", { name: /^\d{4}-/ }).click();
};
const type = (page: Page, field: string, text: string) =>
  page.getByRole("textbox", { name: field, exact: true }).pressSequentially(text);

async function addPhoto(page: Page, field: string) {
  await press(page, `${field}, Add photo`);
  const chooser = page.waitForEvent("filechooser");
  await page.getByRole("dialog").getByRole("radio", { name: "Choose from library" }).click();
  await (await chooser).setFiles(PHOTO);
  await page.getByRole("button", { name: `${field}, Tap the photo to replace it` }).waitFor();
}

/** All that both issuers ask for. */
async function sendPapers(page: Page, lastName: string) {
  await choose(page, "Country/area code", /^Germany/);
  await choose(page, "Nationality", /^Germany/);
  await press(page, "Continue");
  await type(page, "First name", "Ada");
  await type(page, "Last name", lastName);
  await pickDate(page, "Birthday", "1990");
  await choose(page, "City", "Berlin");
  await type(page, "Residential address", "Main Street 5");
  await type(page, "Postal code", "10115");
  await choose(page, "Mobile area code", /^49/);
  await type(page, "Mobile number", "15112345678");
  await choose(page, "Gender", "Female");
  await choose(page, "Document type", "Passport");
  await type(page, "Document number", "C01X00T47");
  await pickDate(page, "Document issue date", "2022");
  await addPhoto(page, "Front of document");
  await addPhoto(page, "Selfie holding your ID");
  await press(page, "Submit for review");
}

/** From the summary of a deposit to the tab, with the deposit in a block. */
async function payDeposit({ network }: Pick<Scene, "network">, page: Page) {
  await press(page, "Continue");
  await page.getByRole("dialog").getByRole("button", { name: "Confirm" }).click();
  await see(page, "Transaction Submitted");
  network.control.mainChain.mine({ blocks: 3 });
  await press(page, "Back to home");
}

const EMAIL = "ada@example.org";

journey("card: a newcomer gets a card, pays with it and takes his money back", async (scene) => {
  const { network, look, context } = scene;
  const { card, mainChain } = network.control;
  const account = await savedAccount(scene, "Ada");
  mainChain.pay({ to: account.shortAddress, asset: "DOLV", amount: "100000" });
  mainChain.mine({ blocks: 3 });
  const page = await openWith(scene, { "user-storage": userStorage([account]) });
  await openTab(page);
  await see(page, "Verify your email");
  await signIn(scene, page, EMAIL);
  await see(page, "Identity verification");
  await sendPapers(page, "Lovelace");
  await see(page, "Face verification");
  await look(page, "liveness");

  const [scan] = await Promise.all([
    context.waitForEvent("page"),
    press(page, "Start face verification"),
  ]);
  await scan.getByRole("button", { name: "The person on the document" }).click();
  await scan.getByText("Verified").waitFor();
  await scan.close();
  await see(page, "Apply for a new Tovi Card");
  await look(page, "apply");

  await press(page, "Apply for a Tovi Card");
  await search(page, "Country/area code", "Germany");
  await page.getByRole("textbox", { name: "Mobile (with country code)" }).fill("151 1234567");
  await type(page, "Billing address", "Main Street 5");
  await type(page, "City", "Berlin");
  await look(page, "billing");
  await page.getByRole("dialog").getByRole("button", { name: "Apply", exact: true }).click();
  await see(page, "You Send");
  await look(page, "deposit");
  await payDeposit(scene, page);
  await look(page, "sent");
  const topup = page.getByRole("button", { name: "Top up", exact: true });
  await topup.click();
  await look(page, "topup");
  await type(page, "Top-up amount (Tovi)", "50");
  await look(page, "topupQuote");
  await page.getByRole("dialog").getByRole("button", { name: "Continue" }).click();
  await see(page, "You Send");
  await payDeposit(scene, page);
  await see(page, "$50.00");
  await look(page, "card");

  const shop = await context.newPage();
  const buy = async (proof: string, amount: string) => {
    await shop.goto("/net/card-shop");
    await shop.getByLabel("Amount in USD").fill(amount);
    await shop.getByLabel("The issuer asks for").selectOption(proof);
    await shop.getByRole("button", { name: "Buy" }).click();
  };
  await buy("otp", "5.50");
  await page.bringToFront();
  await page.clock.runFor(20_000);
  await see(page, "Your verification code");
  await look(page, "code");
  const code = await page.getByText(/^\d{6}$/).textContent();
  await press(page, "Close");
  await shop.getByLabel("Code from the app").fill(code ?? "");
  await shop.getByRole("button", { name: "Pay" }).click();
  await shop.getByText("Thank you!").waitFor();

  await buy("approve", "4.50");
  await page.bringToFront();
  await page.clock.runFor(20_000);
  await see(page, "Approve this purchase?");
  await look(page, "approval");
  await press(page, "Approve");
  await shop.getByText("Thank you!").waitFor();
  await page.clock.runFor(30_000);
  await see(page, "$40.00");
  await look(page, "history");

  await press(page, "Freeze");
  await page.getByRole("dialog").getByRole("button", { name: "Freeze" }).click();
  await see(page, "Card frozen");
  await look(page, "frozen");
  await press(page, "Unfreeze");
  await page.getByRole("dialog").getByRole("button", { name: "Unfreeze" }).click();

  await press(page, "Withdraw");
  await type(page, "Withdraw amount (USD)", "20.5");
  await look(page, "withdraw");
  await page.getByRole("dialog").getByRole("button", { name: "Withdraw" }).click();
  await see(page, /Withdrawal submitted/);
  await press(page, "Done");
  await see(page, "$19.50");
  await look(page, "end");
  const wallet = mainChain.balance({ address: account.shortAddress, asset: "DOLV" });
  const [{ balance } = { balance: "" }] = card.records({ email: EMAIL }).cards;
  // A card for 5, a top-up of 50 and its fee of 0.51; 20.50 taken back, less half a dollar.
  if (balance !== "19.50" || wallet.totalBalance !== "146449") {
    throw new Error(`The money doesn't add up: ${balance}, ${wallet.totalBalance}`);
  }
});
