// The card service's calls, except for remittances. Retries and error messages are up to the callers.
import { SCHEMAS, type BrelApplyIntent, type BrelCardTransaction } from "./cardSchemas";
import { parseAs, brelCardInstance as client, toPathSegment } from "./cardClient";
import { UPLOAD, uploadForm } from "./uploadForm";
import type { KycImageFile } from "@/platform/photos/types";

const APP = { app_source: "norvane" };
const DEPOSIT_SCAN_TIMEOUT_MS = 20_000;

// Signing in
export const brelRequestEmailOTP = async (email: string): Promise<void> => {
  await client.post("/auth/email-otp/request", { email, ...APP });
};
export const brelVerifyEmailOTP = (email: string, code: string) =>
  client.post("/auth/email-otp/verify", { email, code, ...APP }).then(parseAs(SCHEMAS.signIn));
export const brelMe = () => client.get("/me").then(parseAs(SCHEMAS.account));

// Identity checks
export const brelCreateCardholder = async (): Promise<void> => {
  await client.post("/visa/tevau/cardholder", {});
};
export const brelGetCardholder = () =>
  client.get("/visa/tevau/cardholder").then(parseAs(SCHEMAS.cardholder));

type BrelKycForm = {
  countryArea: string;
  firstNameEn: string;
  lastNameEn: string;
  birthday: string;
  identityCardType: string;
  identityCard: string;
  identityCardValidityTime: string;
  gender?: string;
  identityFront: KycImageFile;
  identityBack?: KycImageFile;
};
export const brelSubmitKyc = async (form: BrelKycForm) => {
  const data = await uploadForm(form, {
    countryArea: "country_area",
    firstNameEn: "first_name_en",
    lastNameEn: "last_name_en",
    birthday: "birthday",
    identityCardType: "identity_card_type",
    identityCard: "identity_card",
    identityCardValidityTime: "identity_card_validity_time",
    gender: "gender",
    identityFront: "identity_front",
    identityBack: "identity_back",
  });
  return client.post("/visa/tevau/kyc", data, UPLOAD).then(parseAs(SCHEMAS.tevauCheck));
};
export const brelCheckKyc = () =>
  client.post("/visa/tevau/kyc/check", {}).then(parseAs(SCHEMAS.tevauCheck));
export const brelKycLivenessUrl = () =>
  client.post("/visa/tevau/kyc/liveness-url", {}).then(parseAs(SCHEMAS.tevauCheck));
export const brelTevauSettings = () =>
  client.get("/visa/tevau/settings").then(parseAs(SCHEMAS.issuerSettings));

export const brelDezivuKycStatus = () =>
  client.get("/visa/dezivu/kyc").then(parseAs(SCHEMAS.dezivuCheck));

type BrelDezivuKycForm = {
  areaCode: string;
  mobile: string;
  firstName: string;
  lastName: string;
  birthday: string;
  country: string;
  town: string;
  address: string;
  postCode: string;
  nationality: string;
  gender: string;
  idType: string;
  idNumber: string;
  issueDate: string;
  expiryDate: string;
  occupation?: string;
  annualSalary?: string;
  accountPurpose?: string;
  expectedMonthlyVolume?: string;
  idFront: KycImageFile;
  idBack?: KycImageFile;
  idHold: KycImageFile;
};
export const brelSubmitDezivuKyc = async (form: BrelDezivuKycForm) => {
  const data = await uploadForm(form, {
    areaCode: "area_code",
    mobile: "mobile",
    firstName: "first_name",
    lastName: "last_name",
    birthday: "birthday",
    country: "country",
    town: "town",
    address: "address",
    postCode: "post_code",
    nationality: "nationality",
    gender: "gender",
    idType: "id_type",
    idNumber: "id_number",
    issueDate: "issue_date",
    // The service's name for the document's expiry date.
    expiryDate: "id_no_expiry_date",
    occupation: "occupation",
    annualSalary: "annual_salary",
    accountPurpose: "account_purpose",
    expectedMonthlyVolume: "expected_monthly_volume",
    idFront: "id_front",
    idBack: "id_back",
    idHold: "id_hold",
  });
  return client.post("/visa/dezivu/kyc", data, UPLOAD).then(parseAs(SCHEMAS.dezivuCheck));
};
export const brelDezivuRegions = () =>
  client.get("/visa/dezivu/regions").then(parseAs(SCHEMAS.named));
export const brelDezivuCities = (region: string) =>
  client.get("/visa/dezivu/cities", { params: { region } }).then(parseAs(SCHEMAS.named));
export const brelDezivuAreaCodes = () =>
  client.get("/visa/dezivu/mobile-area-codes").then(parseAs(SCHEMAS.named));
export const brelDezivuKycBlockedCountries = () =>
  client.get("/visa/dezivu/kyc/blocked-countries").then(parseAs(SCHEMAS.blockedCountries));

const WAITLIST_PATH = "/visa/dezivu/kyc/waitlist";
/** Null if the user isn't on the waitlist, since React Query doesn't accept undefined. */
export const brelDezivuKycWaitlist = async () =>
  parseAs(SCHEMAS.waitlist)(await client.get(WAITLIST_PATH)).entry ?? null;
export const brelJoinDezivuKycWaitlist = async (choice: {
  nationality: string;
  residence: string;
}) => parseAs(SCHEMAS.waitlist)(await client.post(WAITLIST_PATH, choice)).entry ?? null;

export const brelDezivuSettings = () =>
  client.get("/visa/dezivu/settings").then(parseAs(SCHEMAS.issuerSettings));
export const brelKycRequirements = () =>
  client.get("/visa/kyc/requirements").then(parseAs(SCHEMAS.requirements));

// Cards
export const brelGetCards = () => client.get("/visa/cards").then(parseAs(SCHEMAS.cards));

export type BrelBilling = {
  mobile: string;
  address: string;
  region: string;
  city: string;
  post_code: string;
};
export const brelApplyCard = async (
  body: { idempotency_key: string } & Partial<BrelBilling>,
): Promise<void> => {
  await client.post("/visa/cards", body);
};
export const brelCheckApplication = async (applicationId: string): Promise<void> => {
  await client.post(`/visa/applications/${toPathSegment(applicationId)}/check`, {});
};
const cardPath = (cardId: string, rest: string) => `/visa/cards/${toPathSegment(cardId)}/${rest}`;
export const brelCardSecureDetails = (cardId: string) =>
  client.get(cardPath(cardId, "secure-details")).then(parseAs(SCHEMAS.secureDetails));
export const brelRefreshCardBalance = (cardId: string) =>
  client.get(cardPath(cardId, "balance")).then(parseAs(SCHEMAS.card));
export const brelFreezeCard = (cardId: string) =>
  client.post(cardPath(cardId, "freeze")).then(parseAs(SCHEMAS.card));
export const brelUnfreezeCard = (cardId: string) =>
  client.post(cardPath(cardId, "unfreeze")).then(parseAs(SCHEMAS.card));

type BrelTransactionPage = {
  items: BrelCardTransaction[];
  page: number;
  total_pages: number;
};
export async function brelCardTransactions(
  cardId: string,
  page = 1,
  pageSize = 20,
  range: { from?: string; to?: string } = {},
): Promise<BrelTransactionPage> {
  const params = { card_id: cardId, page, page_size: pageSize, ...range };
  const answer = await client.get("/visa/transactions", { params });
  // Don't log the response: it shows what the user bought, and where.
  console.log("[brelCard]", "/visa/transactions", cardId, page);
  const { items = [], ...pages } = parseAs(SCHEMAS.transactions)(answer);
  return { items, page: pages.page ?? page, total_pages: pages.total_pages ?? page };
}

// Money
export const brelGetTopupSettings = () =>
  client.get("/visa/topup-settings").then(parseAs(SCHEMAS.topupSettings));
export const brelCreateApplyIntent = (
  refundAddress: string,
  form?: BrelBilling,
  depositUsd?: string,
): Promise<BrelApplyIntent> => {
  const body = { ...form, deposit_usd: depositUsd, refund_address: refundAddress };
  return client.post("/visa/apply-intents", body).then(parseAs(SCHEMAS.applyIntent));
};
export const brelListApplyIntents = (status: readonly number[]) =>
  client.get("/visa/apply-intents", { params: { status } }).then(parseAs(SCHEMAS.applyIntents));
export const brelCreateTopupIntent = (cardId: string, amount: string, refundAddress: string) => {
  const body = { card_id: cardId, amount, refund_address: refundAddress };
  return client.post("/visa/topup-intents", body).then(parseAs(SCHEMAS.applyIntent));
};
export const brelListTopupIntents = (cardId: string, status: readonly number[]) =>
  client
    .get("/visa/topup-intents", { params: { card_id: cardId, status } })
    .then(parseAs(SCHEMAS.topupIntents));
export const brelMarkIntentFunded = async (
  kind: "apply" | "topup",
  intentId: string,
): Promise<void> => {
  const path = kind === "topup" ? "/visa/topup-intents" : "/visa/apply-intents";
  await client.post(`${path}/${toPathSegment(intentId)}/funded`);
};
/** Makes the service look for deposits right away. */
export const brelRefreshDeposits = async (): Promise<void> => {
  await client.post("/deposits/refresh", undefined, { timeout: DEPOSIT_SCAN_TIMEOUT_MS });
};
export const brelToviNetworks = () =>
  client.get("/assets/TOVI/networks").then(parseAs(SCHEMAS.toviNetworks));
export const brelWithdrawCard = async (
  cardId: string,
  amount: string,
  idempotencyKey: string,
  payoutAddress: string,
): Promise<void> => {
  const body = { amount, idempotency_key: idempotencyKey, payout_address: payoutAddress };
  await client.post(cardPath(cardId, "withdrawals"), body);
};
export const brelListWithdrawIntents = (cardId: string, status: readonly number[]) =>
  client
    .get("/visa/withdraw-intents", { params: { card_id: cardId, status } })
    .then(parseAs(SCHEMAS.withdrawIntents));

// Purchases and messages
export const brelList3DS = () => client.get("/visa/3ds").then(parseAs(SCHEMAS.prompts));
export const brelRespond3DS = async (authId: string, approve: boolean): Promise<void> => {
  await client.post(`/visa/3ds/${toPathSegment(authId)}/respond`, { approve });
};
export const brelListMessages = (page = 1, pageSize = 30) =>
  client
    .get("/messages", { params: { page, page_size: pageSize } })
    .then(parseAs(SCHEMAS.messages));
export const brelRegisterDevice = async (token: string): Promise<void> => {
  await client.post("/devices", { token, platform: "android", ...APP });
};
