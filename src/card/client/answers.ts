// What the card service tells, as our own types. Amounts are decimal texts.
import {
  count,
  decimalText,
  filledText,
  flag,
  listOrNull,
  members,
  number,
  record,
  text,
  type ReadBy,
  type Schema,
} from "@/base/answers/readers";
import { fieldsOf } from "@/base/answers/fieldsOf";

/** Texts here, numbers there. */
export const id: Schema<string> = (value) =>
  filledText(value) ?? (number(value) === undefined ? undefined : String(value));

/** A decimal as the service writes it: "4.50" dollars are not "4.5". */
export const amount: Schema<string> = (value) =>
  decimalText(value) === undefined ? undefined : (filledText(value)?.trim() ?? decimalText(value));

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

const card = record(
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
export type BrelCard = ReadBy<typeof card>;

const application = record(
  { application_id: filledText },
  { status: text, provider: text, reason: text, reference: text },
);
export type BrelCardApplication = ReadBy<typeof application>;

export type BrelCardEntry = BrelCard | BrelCardApplication;

export const isBrelApplication = (entry: BrelCardEntry): entry is BrelCardApplication =>
  typeof (entry as { application_id?: unknown }).application_id === "string";

const cardEntry: Schema<BrelCardEntry> = (value) => application(value) ?? card(value);

const applyIntent = record(
  { id },
  {
    deposit_usd: amount,
    required_tovi: amount,
    deposit_detected: flag,
    funded_at: filledText,
    deposit_address: filledText,
  },
);
export type BrelApplyIntent = ReadBy<typeof applyIntent>;

const topupIntent = record(
  { id },
  {
    status: number,
    funded_at: filledText,
    display_amount: amount,
    fail_reason: filledText,
    created_at: text,
  },
);
export type BrelTopupIntent = ReadBy<typeof topupIntent>;

const withdrawIntent = record(
  { id },
  { status: number, payout_tovi: amount, fail_reason: filledText },
);
export type BrelWithdrawIntent = ReadBy<typeof withdrawIntent>;

const transaction = record(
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
    details: members({
      topup: members({
        reason: text,
        entered_amount: amount,
        fee_amount: amount,
        fee_type: text,
        fee_value: amount,
        requested_usd: amount,
        reference: text,
      }),
      withdrawal: members({
        reason: text,
        debited_usd: amount,
        fee_amount: amount,
        credited_tovi: amount,
        reference: text,
      }),
      card_creation: members({ deducted_tovi: amount, application_id: text }),
      external: members({ merchant_name: text, provider_transaction_id: text }),
    }),
  },
);
export type BrelCardTransaction = ReadBy<typeof transaction>;

const topupSettings = members({
  tovi_symbol: filledText,
  tovi_decimals: count,
  tovi_to_usd_rate: decimalText,
  min_topup_tovi: decimalText,
  fee_type: text,
  fee_value: decimalText,
  max_visa_cards_per_user: number,
  min_withdraw_usd: decimalText,
  withdraw_fee_type: filledText,
  withdraw_fee_value: decimalText,
});
export type BrelTopupSettings = ReadBy<typeof topupSettings>;

const issuerSettings = members({ create_fee_usd: decimalText, create_deposit_usd: decimalText });
export type BrelIssuerSettings = ReadBy<typeof issuerSettings>;

const account = members({ kyc_mode: number, card_provider: number });

const cardholder = record(
  { exists: flag },
  { cardholder: members({ kyc_status: text, kyc_reason: text }) },
);
export type BrelCardholder = ReadBy<typeof cardholder>;

const tevauCheck = members({
  kyc_status: text,
  reason: text,
  verification_url: text,
  expires_at: text,
});
export type BrelTevauCheck = ReadBy<typeof tevauCheck>;

const dezivuCheck = members({ kyc_status: text, reason: text });
export type BrelDezivuCheck = ReadBy<typeof dezivuCheck>;

const requirements = members({
  document_types: listOrNull(
    record(
      { code: filledText },
      {
        label: text,
        supported: flag,
        uploads: listOrNull(record({ field: filledText }, { required: flag })),
      },
    ),
  ),
  maximum_file_size_bytes: number,
});
export type BrelKycRequirements = ReadBy<typeof requirements>;

const secureDetails = members({
  access_url: text,
  card_number: text,
  expire_date: text,
  cvc: text,
  cardholder_name: text,
});
export type BrelSecureDetails = ReadBy<typeof secureDetails>;

const toviNetwork = members({
  active: flag,
  network_ref: members({ code: text }),
  contract_address: text,
  decimals: number,
});

const message = record({ id }, { type: number, title: text, content: text, created_at: text });
export type BrelMessage = ReadBy<typeof message>;

const waitlistEntry = record({ residence: filledText, nationality: filledText });
type BrelWaitlistEntry = ReadBy<typeof waitlistEntry>;

/** Nothing for a user who is not on the list. */
const waitlist: Schema<{ entry?: BrelWaitlistEntry }> = (value) => ({
  entry: waitlistEntry(fieldsOf(value).waitlist),
});

const blockedCountries = members({ residence: listOrNull(text), nationality: listOrNull(text) });

const named = record({ code: id }, { name: text });

const prompt = record(
  { auth_id: id },
  {
    prompt_type: text,
    display_value: id,
    merchant_name: filledText,
    amount: id,
    currency: text,
    masked_card_number: filledText,
    created_at: text,
    expires_at: text,
  },
);
/** What a purchase needs of the user: to type a code elsewhere, or to say yes or no here. */
export type Brel3DSPrompt = ReadBy<typeof prompt>;

const page = <T>(entry: Schema<T>) =>
  members({ items: listOrNull(entry), page: number, total_pages: number });

const signIn = record({ access_token: filledText, refresh_token: filledText });

export const ANSWERS = {
  account,
  applyIntent,
  applyIntents: listOrNull(applyIntent),
  blockedCountries,
  card,
  cardholder,
  cards: listOrNull(cardEntry),
  dezivuCheck,
  issuerSettings,
  messages: page(message),
  named: listOrNull(named),
  prompts: listOrNull(prompt),
  requirements,
  secureDetails,
  signIn,
  tevauCheck,
  topupIntents: listOrNull(topupIntent),
  topupSettings,
  toviNetworks: listOrNull(toviNetwork),
  transactions: page(transaction),
  waitlist,
  withdrawIntents: listOrNull(withdrawIntent),
};
