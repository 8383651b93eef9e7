import type { Page } from "playwright-core";
import { EMAIL, openTab, signIn } from "./cardHolder";
import { journey } from "./journey";
import { openWith, savedAccount, userStorage } from "./savedState";
import type { Scene } from "./scene";
import { press, see } from "./user";

const textbox = (page: Page, field: string) =>
  page.getByRole("textbox", { name: field, exact: true });
const type = (page: Page, field: string, text: string) =>
  textbox(page, field).pressSequentially(text);

/** Opens a field's choice and takes the entry. */
async function choose(page: Page, field: string, entry: string | RegExp) {
  await press(page, new RegExp(`^${field}, `));
  await page.getByRole("dialog").getByRole("radio", { name: entry }).click();
}
const pickDate = async (page: Page, field: string, year: string) => {
  await press(page, new RegExp(`^${field}, `));
  const sheet = page.getByRole("dialog");
  await sheet.getByRole("radio", { name: year, exact: true }).click();
  await sheet.getByRole("button", { name: /^\d{4}-/ }).click();
};

const SENDER = {
  firstName: "Ada",
  lastName: "Lovelace",
  dateOfBirth: "1990-01-01",
  nationality: "GERMANY",
  idType: "PASSPORT",
  idNumber: "C01X00T47",
  idExpiryDate: "2040-01-01",
  senderType: "INDIVIDUAL",
};

function expect(what: string, found: unknown, wanted: unknown) {
  const [one, other] = [found, wanted].map((value) => JSON.stringify(value));
  if (one !== other) throw new Error(`${what}: ${one} in place of ${other}`);
}

const openRemittance = async (page: Page) => {
  await openTab(page);
  await page.getByRole("tab", { name: "Remittance" }).click();
};

/** From the summary of the deposit to the request. */
async function payDeposit(page: Page) {
  await press(page, "Continue");
  await page.getByRole("dialog").getByRole("button", { name: "Confirm" }).click();
}

const tokens = ({ network }: Pick<Scene, "network">, address: string) =>
  network.control.mainChain.balance({ address, asset: "DOLV" }).totalBalance;

journey("remittance: a newcomer sends money to his mother", async (scene) => {
  const { network, look } = scene;
  const { card, mainChain } = network.control;
  const account = await savedAccount(scene, "Ada");
  const page = await openWith(scene, { "user-storage": userStorage([account]) });
  await openRemittance(page);
  await see(page, "Verify your email");
  await look(page, "signIn");
  await signIn(scene, page, EMAIL);
  await see(page, /Set up your sender details/);
  await look(page, "home");

  await press(page, "Sender details");
  await see(page, "Who are you sending as?");
  await press(page, "Save sender details");
  await look(page, "senderEmpty");
  await type(page, "First name", "Ada");
  await type(page, "Last name", "Lovelace");
  await pickDate(page, "Date of birth", "1990");
  await choose(page, "Nationality", "Germany");
  await choose(page, "Document", "Passport");
  await type(page, "Document number", "C01X00T47");
  await pickDate(page, "Expires on", "2040");
  await look(page, "sender");
  await press(page, "Save sender details");
  await see(page, "Sender details saved.");

  await press(page, "Payees");
  await see(page, "No payees saved yet.");
  await press(page, "Add payee");
  await type(page, "Nickname", "Mum");
  await type(page, "Recipient's first name", "Maria");
  await type(page, "Recipient's last name", "Santos");
  await type(page, "Account number", "1234567890");
  await look(page, "payee");
  await press(page, "Save payee");
  await see(page, "Mum · ····7890");
  await look(page, "payees");
  await page.goBack();

  await press(page, "Remit");
  await see(page, "Send from");
  await choose(page, "Destination", "PHP · Bank account");
  await type(page, "Amount the recipient receives (PHP)", "1000.50");
  await choose(page, "Purpose", "Family support");
  await see(page, /^Total deducted/);
  await look(page, "send");
  await press(page, "Get quote");
  await see(page, "Indicative quote");
  await look(page, "quote");
  await press(page, /^Continue to send/);
  await see(page, "You Send");
  await look(page, "deposit");
  const before = tokens(scene, account.shortAddress);
  await payDeposit(page);
  await see(page, "Transaction Submitted");
  await press(page, "Back to home");
  await see(page, "Deposit sent");
  await look(page, "sent");
  mainChain.mine({ blocks: 3 });
  await see(page, "Remittance sent");
  await look(page, "end");

  const { intents, payouts } = card.remitRecords({ email: EMAIL });
  expect("Fields", intents[0]?.fields, {
    ...SENDER,
    receiverFirstName: "Maria",
    receiverLastName: "Santos",
    accountNumber: "1234567890",
    purpose: "FAMILY_SUPPORT",
    payoutCurrency: "PHP",
    transferType: "1",
    payoutMethod: "bank",
    transferAmount: "1000.50",
  });
  // 1000.50 / 58.25 = 17.1760; with 1 % and 1 TOVI that is 18.3478.
  expect("Spent", Number(before) - Number(tokens(scene, account.shortAddress)), 1835);
  expect("Payouts", payouts.length, 1);

  await press(page, "View remittance");
  await see(page, "TOVI released");
  await look(page, "payout");
  await page.goBack();
  await page.goBack();
  await page.getByRole("tab", { name: "Remittance" }).click();
  await press(page, "History");
  await see(page, "Completed");
  await look(page, "history");
});
