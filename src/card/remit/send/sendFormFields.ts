// A send form asks for some fields that the app fills in itself: what the destination, the quote or the service says.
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
/** The service fills it in; the app never sends it. */
const INTERNAL_OWNED_FIELDS = ["merchantOrderNo"] as const;
const SERVER_OWNED_FIELDS = [
  ...CORRIDOR_OWNED_FIELDS,
  ...QUOTE_OWNED_FIELDS,
  ...INTERNAL_OWNED_FIELDS,
] as const;

/** A field that stands on the form without being asked of the user. */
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

/** Those that the user fills in. */
export const askedSendFormFields = <F extends BrelRemitFieldRecord>(
  items: readonly F[],
  party: RemitParty,
): F[] => fieldsForParty(items, party).filter((field) => !isServerOwnedField(field));

/** Those that he sees. */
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

/** A fixed value needs no row: the field shows it itself. */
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

/** What the request says of the fields that the app fills in. */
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

/** What the service has filled in from the saved sender and payee. */
export const sendFormValues = ({ items = [] }: BrelRemitSendFormRecord): RemitValues =>
  Object.fromEntries(
    items.flatMap(({ field_name: name, value }) => (value?.trim() ? [[name, value]] : [])),
  );

/** The fields whose saved value this destination doesn't take. */
export const prefillNotes = ({ items = [] }: BrelRemitSendFormRecord): SendFormField[] =>
  items.filter(({ prefill_note: note }) => note?.trim());
