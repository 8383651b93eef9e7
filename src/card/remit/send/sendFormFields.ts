// Some fields of a send form aren't filled in by the user, but by the app (from the corridor or the quote) or by the
// service.
import { bn } from "@/base/amounts/decimal";
import type {
  BrelRemitCorridorRecord,
  BrelRemitFieldRecord,
  BrelRemitQuoteRecord,
  BrelRemitSendFormRecord,
} from "../../client/remitCalls";
import {
  fieldsForParty,
  fixedValue,
  selectOptions,
  type RemitParty,
  type RemitValues,
} from "../form/remitFields";

const CORRIDOR_OWNED_FIELDS = ["payoutCurrency", "transferType", "payoutMethod"] as const;
const QUOTE_OWNED_FIELDS = ["transferAmount"] as const;
/** Filled in by the service, and never sent by the app. */
const INTERNAL_OWNED_FIELDS = ["merchantOrderNo"] as const;
const SERVER_OWNED_FIELDS = [
  ...CORRIDOR_OWNED_FIELDS,
  ...QUOTE_OWNED_FIELDS,
  ...INTERNAL_OWNED_FIELDS,
] as const;

/** A field that the user sees but can't edit. `text` is missing if it depends on a quote that isn't there yet. */
type ReadOnlyEntry = { text?: string };
export type ReadOnlyRows = Readonly<Partial<Record<string, ReadOnlyEntry>>>;

type SendFormField = NonNullable<BrelRemitSendFormRecord["items"]>[number];

const nameOf = ({ field_name: name }: BrelRemitFieldRecord) => name.trim();
const isIn = (names: readonly string[], field: BrelRemitFieldRecord) =>
  names.includes(nameOf(field));

export const isServerOwnedField = (field: BrelRemitFieldRecord): boolean =>
  isIn(SERVER_OWNED_FIELDS, field);
const isCorridorOwnedField = (field: BrelRemitFieldRecord): boolean =>
  isIn(CORRIDOR_OWNED_FIELDS, field);

/** The fields that the user fills in. */
export const askedSendFormFields = <F extends BrelRemitFieldRecord>(
  items: readonly F[],
  party: RemitParty,
): F[] => fieldsForParty(items, party).filter((field) => !isServerOwnedField(field));

/** The fields that the user sees. */
export const sendFormRows = <F extends BrelRemitFieldRecord>(
  items: readonly F[],
  party: RemitParty,
): F[] =>
  fieldsForParty(items, party).filter((field) => !isIn(["merchantOrderNo", "transferType"], field));

type CorridorNames = Pick<
  BrelRemitCorridorRecord,
  "payout_currency" | "transfer_type_id" | "payout_method_id"
>;

export const corridorKey = (corridor: CorridorNames): string =>
  [corridor.payout_currency, corridor.transfer_type_id, corridor.payout_method_id]
    .map((part) => part.trim())
    .join("|");

function corridorOwnedValue(field: BrelRemitFieldRecord, corridor: CorridorNames): string {
  const values: Record<string, string> = {
    payoutCurrency: corridor.payout_currency,
    transferType: corridor.transfer_type_id,
    payoutMethod: corridor.payout_method_id,
  };
  return isCorridorOwnedField(field) ? (values[nameOf(field)] ?? "") : "";
}

function corridorOwnedLabel(field: BrelRemitFieldRecord, corridor: CorridorNames): string {
  const value = corridorOwnedValue(field, corridor);
  return selectOptions(field).find(({ valueId }) => valueId === value)?.value ?? value;
}

/** What to show in the read-only fields. Leaves out fields with a fixed value, which show that value anyway. */
export function readOnlySendRows(
  items: readonly BrelRemitFieldRecord[],
  corridor: CorridorNames,
  quote: BrelRemitQuoteRecord | undefined,
): ReadOnlyRows {
  const entryOf = (field: BrelRemitFieldRecord): ReadOnlyEntry | undefined => {
    if (isCorridorOwnedField(field)) return { text: corridorOwnedLabel(field, corridor) };
    if (!isIn(QUOTE_OWNED_FIELDS, field)) return undefined;
    return quote ? { text: `${quote.receiver_gets} ${quote.payout_currency}` } : {};
  };
  return Object.fromEntries(
    items
      .filter((field) => !fixedValue(field))
      .flatMap((field) => {
        const entry = entryOf(field);
        return entry ? [[nameOf(field), entry]] : [];
      }),
  );
}

/** The values to send for the fields that the app fills in. */
export function serverOwnedValues(
  items: readonly BrelRemitFieldRecord[],
  corridor: CorridorNames,
  { receiver_gets: amount }: BrelRemitQuoteRecord,
): Record<string, string> {
  return Object.fromEntries(
    items
      .filter((field) => !fixedValue(field))
      .flatMap((field) => {
        const isAmount = isIn(QUOTE_OWNED_FIELDS, field);
        if (!isAmount && !isCorridorOwnedField(field)) return [];
        return [
          [nameOf(field), isAmount ? bn(amount).toFixed(2) : corridorOwnedValue(field, corridor)],
        ];
      }),
  );
}

/** The values that the service has filled in from the saved sender and payee. */
export const sendFormValues = ({ items = [] }: BrelRemitSendFormRecord): RemitValues =>
  Object.fromEntries(
    items.flatMap(({ field_name: name, value }) => (value?.trim() ? [[name, value]] : [])),
  );

/** The fields whose saved value isn't accepted for this destination. */
export const prefillNotes = ({ items = [] }: BrelRemitSendFormRecord): SendFormField[] =>
  items.filter(({ prefill_note: note }) => note?.trim());
