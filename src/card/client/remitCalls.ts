// The calls with which the card service pays money out to people abroad.
import { fieldsOf } from "@/base/answers/fieldsOf";
import {
  filledText,
  flag,
  listOf,
  listOrNull,
  mapOf,
  members,
  number,
  record,
  text,
  type ReadBy,
  type Schema,
} from "@/base/answers/readers";
import { HttpFailure } from "@/base/http/httpFailure";
import type { KycImageFile } from "@/platform/photos/types";
import { amount, id } from "./answers";
import { answered, brelCardInstance as client, brelFailure, inPath } from "./cardClient";
import { UPLOAD, uploadForm } from "./uploadForm";

/** In the order in which the history offers them. */
export const REMIT_STATUSES = [
  "pending",
  "awaiting_documents",
  "completed",
  "failed",
  "unknown",
  "vendor_failed",
] as const;
export const REMIT_INTENT_PENDING = 1;
export const REMIT_INTENT_SENT = 2;
export const REMIT_INTENT_EXPIRED = 3;
export const REMIT_INTENT_SUPERSEDED = 4;

const listing = <T>(entry: Schema<T>) => record({ items: listOrNull(entry) });

const settings = members({ enabled: flag, tovi_symbol: text, tovi_to_usd_rate: amount });
export type BrelRemitSettingsRecord = ReadBy<typeof settings>;

const corridor = record(
  { payout_currency: filledText, transfer_type_id: id, payout_method_id: id },
  { payout_method: text, min_quota: amount, max_quota: amount },
);
export type BrelRemitCorridorRecord = ReadBy<typeof corridor>;

const option = record({ valueId: id }, { value: id });
export type BrelRemitSelectOption = ReadBy<typeof option>;

const fieldMembers = {
  field_title: text,
  field_title_zh: text,
  field_label: text,
  field_description: text,
  field_description_zh: text,
  field_type: text,
  field_user_type: text,
  required: flag,
  fixed_value: id,
  min_len: number,
  max_len: number,
  regex: text,
  sorting: number,
  message_en: text,
  message_zh: text,
  select_values: listOrNull(option),
  depends_on: text,
};
/** A field of a form that the service describes. */
const fieldDefinition = record({ field_name: filledText }, fieldMembers);
export type BrelRemitFieldRecord = ReadBy<typeof fieldDefinition>;

const sendForm = members({
  items: listOrNull(
    record({ field_name: filledText }, { ...fieldMembers, value: id, prefill_note: text }),
  ),
  fetched_at: text,
  sender_profile_set: flag,
});
export type BrelRemitSendFormRecord = ReadBy<typeof sendForm>;

/** Values by field name. */
type BrelRemitValues = Partial<Record<string, string>>;
const values = mapOf(id);

const sender = members({ set: flag, fields: values, updated_at: text, id_expires_at: text });
export type BrelRemitSenderRecord = ReadBy<typeof sender>;

const payee = record(
  { id },
  { label: text, account_last4: id, last_used_at: text, fields: values, updated_at: text },
);
export type BrelRemitBeneficiaryRecord = ReadBy<typeof payee>;

const quote = members({
  payout_currency: text,
  receiver_gets: amount,
  exchange_rate: amount,
  flat_fee_tovi: amount,
  percent_fee_tovi: amount,
  total_tovi: amount,
  quoted_at: text,
});
export type BrelRemitQuoteRecord = ReadBy<typeof quote>;

const request = record(
  { rfi_id: id },
  { status: text, reason: text, customer_type: text, field: fieldDefinition },
);
export type BrelRemitRfiRecord = ReadBy<typeof request>;

const payout = record(
  { id },
  {
    status: text,
    payout_currency: text,
    receiver_gets: amount,
    entered_tovi: amount,
    fee_tovi: amount,
    exchange_rate: amount,
    reference: text,
    provider_reference: text,
    locked: flag,
    resolved_by_support: flag,
    resolved_at: text,
    created_at: text,
    updated_at: text,
    rfi_infos: listOrNull(request),
  },
);
export type BrelRemitPayoutRecord = ReadBy<typeof payout>;

const intent = record(
  { id },
  {
    status: number,
    deposit_address: text,
    amount_tovi: amount,
    expires_at: text,
    deposit_detected: flag,
    funded_at: filledText,
    beneficiary_id: id,
    fail_reason: text,
    remit_transaction_id: id,
    payout,
  },
);
export type BrelRemitIntentRecord = ReadBy<typeof intent>;

const payouts = members({ items: listOrNull(payout), page: number, total_pages: number });
const upload = record({ file_id: id });

type CorridorKey = Pick<
  BrelRemitCorridorRecord,
  "payout_currency" | "transfer_type_id" | "payout_method_id"
>;
const corridorPath = ({ payout_currency, transfer_type_id, payout_method_id }: CorridorKey) =>
  [payout_currency, transfer_type_id, payout_method_id]
    .map((part) => inPath(part.trim()))
    .join("/");
const keyOf = ({ payout_currency, transfer_type_id, payout_method_id }: CorridorKey) => ({
  payout_currency,
  transfer_type_id,
  payout_method_id,
});

export const brelRemitSettings = () => client.get("/remit/settings").then(answered(settings));
export const brelRemitCorridors = () =>
  client.get("/remit/corridors").then(answered(listing(corridor)));
export const brelRemitBankCities = (of: CorridorKey, state: string) =>
  client
    .get(`/remit/corridors/${corridorPath(of)}/bank-cities`, { params: { state: state.trim() } })
    .then(answered(listing(option)));

export const brelRemitSender = () => client.get("/remit/sender").then(answered(sender));
export const brelRemitSenderFields = () =>
  client.get("/remit/sender/fields").then(answered(listing(fieldDefinition)));
export const brelRemitSaveSender = (fields: BrelRemitValues) =>
  client.put("/remit/sender", { fields }).then(answered(sender));

type PayeeForm = { label: string; fields: BrelRemitValues };
const PAYEES = "/remit/beneficiaries";
export const brelRemitBeneficiaryFields = () =>
  client.get(`${PAYEES}/fields`).then(answered(listing(fieldDefinition)));
export const brelRemitBeneficiaries = () => client.get(PAYEES).then(answered(listing(payee)));
export const brelRemitBeneficiary = (payeeId: string) =>
  client.get(`${PAYEES}/${inPath(payeeId)}`).then(answered(payee));
export const brelRemitCreateBeneficiary = ({ label, fields }: PayeeForm) =>
  client.post(PAYEES, { label, fields }).then(answered(payee));
export const brelRemitUpdateBeneficiary = (payeeId: string, { label, fields }: PayeeForm) =>
  client.put(`${PAYEES}/${inPath(payeeId)}`, { label, fields }).then(answered(payee));
export const brelRemitDeleteBeneficiary = async (payeeId: string): Promise<void> => {
  await client.delete(`${PAYEES}/${inPath(payeeId)}`);
};

export const brelRemitSendForm = (of: CorridorKey, payeeId?: string) =>
  client
    .get("/remit/send-form", { params: { ...keyOf(of), beneficiary_id: payeeId || undefined } })
    .then(answered(sendForm));
export const brelRemitQuote = (of: CorridorKey & { receiver_amount: string }) =>
  client
    .post("/remit/quote", { ...keyOf(of), receiver_amount: of.receiver_amount })
    .then(answered(quote));

export type BrelRemitIntentRequest = CorridorKey & {
  beneficiary_id?: string;
  receiver_amount: string;
  fields: BrelRemitValues;
  refund_address: string;
};
const INTENTS = "/remit/intents";
/** Answered with 409 while the deposit of another one is under way. */
export const brelRemitCreateIntent = (of: BrelRemitIntentRequest) =>
  client
    .post(INTENTS, {
      ...keyOf(of),
      beneficiary_id: of.beneficiary_id || undefined,
      receiver_amount: of.receiver_amount,
      fields: of.fields,
      refund_address: of.refund_address,
    })
    .then(answered(intent));
export const brelRemitIntents = (status: readonly number[] = []) =>
  client.get(INTENTS, { params: { status } }).then(answered(listOrNull(intent)));
export const brelRemitIntent = (intentId: string) =>
  client.get(`${INTENTS}/${inPath(intentId)}`).then(answered(intent));
export const brelRemitIntentFunded = async (intentId: string): Promise<void> => {
  await client.post(`${INTENTS}/${inPath(intentId)}/funded`);
};

type PayoutQuery = { status?: string; page?: number; page_size?: number };
const payoutPath = (payoutId: string, rest = "") => `/remit/payouts/${inPath(payoutId)}${rest}`;
export const brelRemitPayouts = (query: PayoutQuery = {}) =>
  client.get("/remit/payouts", { params: query }).then(answered(payouts));
export const brelRemitPayout = (payoutId: string) =>
  client.get(payoutPath(payoutId)).then(answered(payout));
export const brelRemitUploadRFIFile = async (payoutId: string, file: KycImageFile) =>
  client
    .post(payoutPath(payoutId, "/rfi/files"), await uploadForm([["file", file]]), UPLOAD)
    .then(answered(upload));
/** The value of a document is the `file_id` of its upload. */
export const brelRemitAnswerRFI = (
  payoutId: string,
  items: readonly { rfi_id: string; value: string }[],
) => client.post(payoutPath(payoutId, "/rfi"), { items }).then(answered(payout));

const refusal = record({ field: text, reason: text });
/** What the service has against one field of a form. */
export type BrelRemitRefusal = ReadBy<typeof refusal>;

/** `fields` is there when the service has refused a form by its fields. */
export function brelRemitFailure(failure: unknown) {
  const data = failure instanceof HttpFailure ? failure.response?.data : undefined;
  const fields = listOf(refusal)(fieldsOf(data).fields);
  return { ...brelFailure(failure), ...(fields && { fields }) };
}
