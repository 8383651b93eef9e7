// A user who sends money abroad.
import type { Page } from "playwright-core";
import { EMAIL, openCardTab, signIn } from "./cardHolder";
import { openWithStorage, savedAccount, userStorage } from "./savedState";
import type { Scene } from "./scene";
import { see } from "./user";

export const SENDER = {
  firstName: "Ada",
  lastName: "Lovelace",
  dateOfBirth: "1990-01-01",
  nationality: "GERMANY",
  idType: "PASSPORT",
  idNumber: "C01X00T47",
  idExpiryDate: "2040-01-01",
  senderType: "INDIVIDUAL",
};

export const openRemittance = async (page: Page) => {
  await openCardTab(page);
  await page.getByRole("tab", { name: "Remittance" }).click();
};

const MOTHER = {
  receiverFirstName: "Maria",
  receiverLastName: "Santos",
  accountNumber: "1234567890",
};

/** The Remittance tab of a signed-in user who already has sender details and a payee. */
export async function openAsSender(scene: Scene, payee: Partial<typeof MOTHER> = {}) {
  const { card } = scene.network.control;
  const accounts = [await savedAccount(scene, "Ada"), await savedAccount(scene, "Bo")];
  card.remitSender({ email: EMAIL, fields: SENDER });
  card.remitPayee({ email: EMAIL, label: "Mum", fields: { ...MOTHER, ...payee } });
  const page = await openWithStorage(scene, { "user-storage": userStorage(accounts) });
  await openRemittance(page);
  await see(page, "Verify your email");
  await signIn(scene, page, EMAIL);
  return { page, address: accounts[0]!.shortAddress };
}
