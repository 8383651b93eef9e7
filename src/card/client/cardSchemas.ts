// Schemas and types of the card service's responses. Amounts are decimal strings.
import {
  count,
  decimalText,
  nonEmptyText,
  flag,
  nullableListOf,
  partialRecord,
  number,
  record,
  text,
  type Infer,
  type Schema,
} from "@/base/validation/schemas";
import { fieldsOf } from "@/base/validation/fieldsOf";

/** The service sends some IDs as strings and others as numbers. */
export const id: Schema<string> = (value) =>
  nonEmptyText(value) ?? (number(value) === undefined ? undefined : String(value));

/** Keeps a decimal as the service wrote it, so that "4.50" dollars don't become "4.5". */
export const amount: Schema<string> = (value) =>
  decimalText(value) === undefined
    ? undefined
    : (nonEmptyText(value)?.trim() ?? decimalText(value));

export const BREL_FROZEN_BY_USER = "user";
export const BREL_FREEZE_REASON_FAILED_AUTHS = "failed_auths";
export const BREL_WD_PENDING = 1;
export const BREL_WD_FORWARDING = 2;
export const BREL_WD_SENT = 3;
export const BREL_WD_FAILED = 4;
export const BREL_INTENT_PENDING = 1;
export const BREL_INTENT_MATCHED = 2;
export const BREL_INTENT_EXPIRED = 3;
export const BREL_INTENT_SUPERSEDED = 4;
export const BREL_INTENT_FAILED = 5;
export const BREL_INTENT_REFUNDED = 6;
export const BREL_APPLY_PENDING = 1;
export const BREL_APPLY_APPLIED = 2;
export const BREL_APPLY_EXPIRED = 3;
export const BREL_APPLY_SUPERSEDED = 4;
export const BREL_MESSAGE_OTP = 1;
export const BREL_MESSAGE_ADMIN = 2;
export const BREL_KYC_MODE_SELF = 1;
export const BREL_PROVIDER_DEZIVU = 1;

export type BrelIssuer = "tevau" | "dezivu";

const cardSchema = record(
  { id },
  {
    status: text,
    provider: text,
    masked_card_number: text,
    last_known_balance: amount,
    currency: text,
    balance_refreshed_at: text,
    freeze_reason: text,
    frozen_by: text,
  },
);
export type BrelCard = Infer<typeof cardSchema>;

const applicationSchema = record(
  { application_id: nonEmptyText },
  { status: text, provider: text, reason: text, reference: text },
);
export type BrelCardApplication = Infer<typeof applicationSchema>;

export type BrelCardEntry = BrelCard | BrelCardApplication;

export const isBrelApplication = (entry: BrelCardEntry): entry is BrelCardApplication =>
  typeof (entry as { application_id?: unknown }).application_id === "string";

const cardEntrySchema: Schema<BrelCardEntry> = (value) =>
  applicationSchema(value) ?? cardSchema(value);

const applyIntentSchema = record(
  { id },
  {
    deposit_usd: amount,
    required_tovi: amount,
    deposit_detected: flag,
    funded_at: nonEmptyText,
    deposit_address: nonEmptyText,
  },
);
export type BrelApplyIntent = Infer<typeof applyIntentSchema>;

const topupIntentSchema = record(
  { id },
  {
    status: number,
    funded_at: nonEmptyText,
    display_amount: amount,
    fail_reason: nonEmptyText,
    created_at: text,
  },
);
export type BrelTopupIntent = Infer<typeof topupIntentSchema>;

const withdrawIntentSchema = record(
  { id },
  { status: number, payout_tovi: amount, fail_reason: nonEmptyText },
);
export type BrelWithdrawIntent = Infer<typeof withdrawIntentSchema>;

const transactionSchema = record(
  { id, amount, occurred_at: text },
  {
    type: text,
    status: text,
    status_code: number,
    total_amount: amount,
    currency: text,
    status_updated_at: text,
    description: text,
    remark: text,
    provider_subtype: text,
    details: partialRecord({
      topup: partialRecord({
        reason: text,
        entered_amount: amount,
        fee_amount: amount,
        fee_type: text,
        fee_value: amount,
        requested_usd: amount,
        reference: text,
      }),
      withdrawal: partialRecord({
        reason: text,
        debited_usd: amount,
        fee_amount: amount,
        credited_tovi: amount,
        reference: text,
      }),
      card_creation: partialRecord({ deducted_tovi: amount, application_id: text }),
      external: partialRecord({ merchant_name: text, provider_transaction_id: text }),
    }),
  },
);
export type BrelCardTransaction = Infer<typeof transactionSchema>;

const topupSettingsSchema = partialRecord({
  tovi_symbol: nonEmptyText,
  tovi_decimals: count,
  tovi_to_usd_rate: decimalText,
  min_topup_tovi: decimalText,
  fee_type: text,
  fee_value: decimalText,
  max_visa_cards_per_user: number,
  min_withdraw_usd: decimalText,
  withdraw_fee_type: nonEmptyText,
  withdraw_fee_value: decimalText,
});
export type BrelTopupSettings = Infer<typeof topupSettingsSchema>;

const issuerSettingsSchema = partialRecord({
  create_fee_usd: decimalText,
  create_deposit_usd: decimalText,
});
export type BrelIssuerSettings = Infer<typeof issuerSettingsSchema>;

const accountSchema = partialRecord({ kyc_mode: number, card_provider: number });

const cardholderSchema = record(
  { exists: flag },
  { cardholder: partialRecord({ kyc_status: text, kyc_reason: text }) },
);
export type BrelCardholder = Infer<typeof cardholderSchema>;

const tevauCheckSchema = partialRecord({
  kyc_status: text,
  reason: text,
  verification_url: text,
  expires_at: text,
});
export type BrelTevauCheck = Infer<typeof tevauCheckSchema>;

const dezivuCheckSchema = partialRecord({ kyc_status: text, reason: text });
export type BrelDezivuCheck = Infer<typeof dezivuCheckSchema>;

const requirementsSchema = partialRecord({
  document_types: nullableListOf(
    record(
      { code: nonEmptyText },
      {
        label: text,
        supported: flag,
        uploads: nullableListOf(record({ field: nonEmptyText }, { required: flag })),
      },
    ),
  ),
  maximum_file_size_bytes: number,
});
export type BrelKycRequirements = Infer<typeof requirementsSchema>;

const secureDetailsSchema = partialRecord({
  access_url: text,
  card_number: text,
  expire_date: text,
  cvc: text,
  cardholder_name: text,
});
export type BrelSecureDetails = Infer<typeof secureDetailsSchema>;

const toviNetworkSchema = partialRecord({
  active: flag,
  network_ref: partialRecord({ code: text }),
  contract_address: text,
  decimals: number,
});

const messageSchema = record(
  { id },
  { type: number, title: text, content: text, created_at: text },
);
export type BrelMessage = Infer<typeof messageSchema>;

const waitlistEntrySchema = record({ residence: nonEmptyText, nationality: nonEmptyText });
type BrelWaitlistEntry = Infer<typeof waitlistEntrySchema>;

/** `entry` is undefined if the user isn't on the waitlist. */
const waitlistSchema: Schema<{ entry?: BrelWaitlistEntry }> = (value) => ({
  entry: waitlistEntrySchema(fieldsOf(value).waitlist),
});

const blockedCountriesSchema = partialRecord({
  residence: nullableListOf(text),
  nationality: nullableListOf(text),
});

const namedSchema = record({ code: id }, { name: text });

const promptSchema = record(
  { auth_id: id },
  {
    prompt_type: text,
    display_value: id,
    merchant_name: nonEmptyText,
    amount: id,
    currency: text,
    masked_card_number: nonEmptyText,
    created_at: text,
    expires_at: text,
  },
);
/** A purchase that the user has to confirm, either with a code at the store or by approving it in the app. */
export type Brel3DSPrompt = Infer<typeof promptSchema>;

const pageSchema = <T>(entry: Schema<T>) =>
  partialRecord({ items: nullableListOf(entry), page: number, total_pages: number });

const signInSchema = record({ access_token: nonEmptyText, refresh_token: nonEmptyText });

export const SCHEMAS = {
  account: accountSchema,
  applyIntent: applyIntentSchema,
  applyIntents: nullableListOf(applyIntentSchema),
  blockedCountries: blockedCountriesSchema,
  card: cardSchema,
  cardholder: cardholderSchema,
  cards: nullableListOf(cardEntrySchema),
  dezivuCheck: dezivuCheckSchema,
  issuerSettings: issuerSettingsSchema,
  messages: pageSchema(messageSchema),
  named: nullableListOf(namedSchema),
  prompts: nullableListOf(promptSchema),
  requirements: requirementsSchema,
  secureDetails: secureDetailsSchema,
  signIn: signInSchema,
  tevauCheck: tevauCheckSchema,
  topupIntents: nullableListOf(topupIntentSchema),
  topupSettings: topupSettingsSchema,
  toviNetworks: nullableListOf(toviNetworkSchema),
  transactions: pageSchema(transactionSchema),
  waitlist: waitlistSchema,
  withdrawIntents: nullableListOf(withdrawIntentSchema),
};
