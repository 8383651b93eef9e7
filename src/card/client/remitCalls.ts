// The card service's calls for remittances, which pay out money to people abroad.
import { fieldsOf } from "@/base/validation/fieldsOf";
import {
  nonEmptyText,
  flag,
  listOf,
  nullableListOf,
  mapOf,
  partialRecord,
  number,
  record,
  text,
  type Infer,
  type Schema,
} from "@/base/validation/schemas";
import { HttpError } from "@/base/http/httpError";
import type { KycImageFile } from "@/platform/photos/types";
import { amount, id } from "./cardSchemas";
import { parseAs, brelCardInstance as client, brelFailure, toPathSegment } from "./cardClient";
import { UPLOAD, uploadForm } from "./uploadForm";

/** In the order of the history's filter. */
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

const itemsSchema = <T>(entry: Schema<T>) => record({ items: nullableListOf(entry) });

const settingsSchema = partialRecord({
  enabled: flag,
  tovi_symbol: text,
  tovi_to_usd_rate: amount,
});
export type BrelRemitSettingsRecord = Infer<typeof settingsSchema>;

const corridorSchema = record(
  { payout_currency: nonEmptyText, transfer_type_id: id, payout_method_id: id },
  { payout_method: text, min_quota: amount, max_quota: amount },
);
export type BrelRemitCorridorRecord = Infer<typeof corridorSchema>;

const optionSchema = record({ valueId: id }, { value: id });
export type BrelRemitSelectOption = Infer<typeof optionSchema>;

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
  select_values: nullableListOf(optionSchema),
  depends_on: text,
};
/** A field of a form that the service defines. */
const fieldSchema = record({ field_name: nonEmptyText }, fieldMembers);
export type BrelRemitFieldRecord = Infer<typeof fieldSchema>;

const sendFormSchema = partialRecord({
  items: nullableListOf(
    record({ field_name: nonEmptyText }, { ...fieldMembers, value: id, prefill_note: text }),
  ),
  fetched_at: text,
  sender_profile_set: flag,
});
export type BrelRemitSendFormRecord = Infer<typeof sendFormSchema>;

/** Values by field name. */
type BrelRemitValues = Partial<Record<string, string>>;
const valuesSchema = mapOf(id);

const senderSchema = partialRecord({
  set: flag,
  fields: valuesSchema,
  updated_at: text,
  id_expires_at: text,
});
export type BrelRemitSenderRecord = Infer<typeof senderSchema>;

const payeeSchema = record(
  { id },
  { label: text, account_last4: id, last_used_at: text, fields: valuesSchema, updated_at: text },
);
export type BrelRemitBeneficiaryRecord = Infer<typeof payeeSchema>;

const quoteSchema = partialRecord({
  payout_currency: text,
  receiver_gets: amount,
  exchange_rate: amount,
  flat_fee_tovi: amount,
  percent_fee_tovi: amount,
  total_tovi: amount,
  quoted_at: text,
});
export type BrelRemitQuoteRecord = Infer<typeof quoteSchema>;

const requestSchema = record(
  { rfi_id: id },
  { status: text, reason: text, customer_type: text, field: fieldSchema },
);
export type BrelRemitRfiRecord = Infer<typeof requestSchema>;

const payoutSchema = record(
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
    rfi_infos: nullableListOf(requestSchema),
  },
);
export type BrelRemitPayoutRecord = Infer<typeof payoutSchema>;

const intentSchema = record(
  { id },
  {
    status: number,
    deposit_address: text,
    amount_tovi: amount,
    expires_at: text,
    deposit_detected: flag,
    funded_at: nonEmptyText,
    beneficiary_id: id,
    fail_reason: text,
    remit_transaction_id: id,
    payout: payoutSchema,
  },
);
export type BrelRemitIntentRecord = Infer<typeof intentSchema>;

const payoutsSchema = partialRecord({
  items: nullableListOf(payoutSchema),
  page: number,
  total_pages: number,
});
const uploadSchema = record({ file_id: id });

type CorridorKey = Pick<
  BrelRemitCorridorRecord,
  "payout_currency" | "transfer_type_id" | "payout_method_id"
>;
const corridorPath = ({ payout_currency, transfer_type_id, payout_method_id }: CorridorKey) =>
  [payout_currency, transfer_type_id, payout_method_id]
    .map((part) => toPathSegment(part.trim()))
    .join("/");
const corridorParams = ({ payout_currency, transfer_type_id, payout_method_id }: CorridorKey) => ({
  payout_currency,
  transfer_type_id,
  payout_method_id,
});

export const brelRemitSettings = () => client.get("/remit/settings").then(parseAs(settingsSchema));
export const brelRemitCorridors = () =>
  client.get("/remit/corridors").then(parseAs(itemsSchema(corridorSchema)));
export const brelRemitBankCities = (corridor: CorridorKey, state: string) =>
  client
    .get(`/remit/corridors/${corridorPath(corridor)}/bank-cities`, {
      params: { state: state.trim() },
    })
    .then(parseAs(itemsSchema(optionSchema)));

export const brelRemitSender = () => client.get("/remit/sender").then(parseAs(senderSchema));
export const brelRemitSenderFields = () =>
  client.get("/remit/sender/fields").then(parseAs(itemsSchema(fieldSchema)));
export const brelRemitSaveSender = (fields: BrelRemitValues) =>
  client.put("/remit/sender", { fields }).then(parseAs(senderSchema));

type PayeeForm = { label: string; fields: BrelRemitValues };
const PAYEES_PATH = "/remit/beneficiaries";
export const brelRemitBeneficiaryFields = () =>
  client.get(`${PAYEES_PATH}/fields`).then(parseAs(itemsSchema(fieldSchema)));
export const brelRemitBeneficiaries = () =>
  client.get(PAYEES_PATH).then(parseAs(itemsSchema(payeeSchema)));
export const brelRemitBeneficiary = (payeeId: string) =>
  client.get(`${PAYEES_PATH}/${toPathSegment(payeeId)}`).then(parseAs(payeeSchema));
export const brelRemitCreateBeneficiary = ({ label, fields }: PayeeForm) =>
  client.post(PAYEES_PATH, { label, fields }).then(parseAs(payeeSchema));
export const brelRemitUpdateBeneficiary = (payeeId: string, { label, fields }: PayeeForm) =>
  client
    .put(`${PAYEES_PATH}/${toPathSegment(payeeId)}`, { label, fields })
    .then(parseAs(payeeSchema));
export const brelRemitDeleteBeneficiary = async (payeeId: string): Promise<void> => {
  await client.delete(`${PAYEES_PATH}/${toPathSegment(payeeId)}`);
};

export const brelRemitSendForm = (corridor: CorridorKey, payeeId?: string) =>
  client
    .get("/remit/send-form", {
      params: { ...corridorParams(corridor), beneficiary_id: payeeId || undefined },
    })
    .then(parseAs(sendFormSchema));
export const brelRemitQuote = (params: CorridorKey & { receiver_amount: string }) =>
  client
    .post("/remit/quote", { ...corridorParams(params), receiver_amount: params.receiver_amount })
    .then(parseAs(quoteSchema));

export type BrelRemitIntentRequest = CorridorKey & {
  beneficiary_id?: string;
  receiver_amount: string;
  fields: BrelRemitValues;
  refund_address: string;
};
const INTENTS_PATH = "/remit/intents";
/** Fails with status 409 while another intent's deposit is being processed. */
export const brelRemitCreateIntent = (request: BrelRemitIntentRequest) =>
  client
    .post(INTENTS_PATH, {
      ...corridorParams(request),
      beneficiary_id: request.beneficiary_id || undefined,
      receiver_amount: request.receiver_amount,
      fields: request.fields,
      refund_address: request.refund_address,
    })
    .then(parseAs(intentSchema));
export const brelRemitIntents = (status: readonly number[] = []) =>
  client.get(INTENTS_PATH, { params: { status } }).then(parseAs(nullableListOf(intentSchema)));
export const brelRemitIntent = (intentId: string) =>
  client.get(`${INTENTS_PATH}/${toPathSegment(intentId)}`).then(parseAs(intentSchema));
export const brelRemitIntentFunded = async (intentId: string): Promise<void> => {
  await client.post(`${INTENTS_PATH}/${toPathSegment(intentId)}/funded`);
};

type PayoutQuery = { status?: string; page?: number; page_size?: number };
const payoutPath = (payoutId: string, rest = "") =>
  `/remit/payouts/${toPathSegment(payoutId)}${rest}`;
export const brelRemitPayouts = (query: PayoutQuery = {}) =>
  client.get("/remit/payouts", { params: query }).then(parseAs(payoutsSchema));
export const brelRemitPayout = (payoutId: string) =>
  client.get(payoutPath(payoutId)).then(parseAs(payoutSchema));
export const brelRemitUploadRFIFile = async (payoutId: string, file: KycImageFile) =>
  client
    .post(payoutPath(payoutId, "/rfi/files"), await uploadForm({ file }, { file: "file" }), UPLOAD)
    .then(parseAs(uploadSchema));
/** For a document, `value` is the `file_id` of its upload. */
export const brelRemitAnswerRFI = (
  payoutId: string,
  items: readonly { rfi_id: string; value: string }[],
) => client.post(payoutPath(payoutId, "/rfi"), { items }).then(parseAs(payoutSchema));

const refusalSchema = record({ field: text, reason: text });
/** Why the service rejected one field of a form. */
export type BrelRemitRefusal = Infer<typeof refusalSchema>;

/** `fields` is set if the service rejected individual fields. */
export function brelRemitFailure(error: unknown) {
  const data = error instanceof HttpError ? error.response?.data : undefined;
  const fields = listOf(refusalSchema)(fieldsOf(data).fields);
  return { ...brelFailure(error), ...(fields && { fields }) };
}
