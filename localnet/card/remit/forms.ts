// How the service judges what people have filled in. It has rules of its own, and knows more than it tells the wallet.
import { Reply } from "../../service";
import type { RemitBook, RemitUser, Values } from "./book";
import { BANK_CITIES, nameOf, type Corridor, type Field } from "./offers";

/**
 * These names decide who judges a field: checkOwned compares them with the request, while
 * checkValues passes over them and filledForm leaves them blank.
 */
const OWNED = [
  "payoutCurrency",
  "transferType",
  "payoutMethod",
  "transferAmount",
  "merchantOrderNo",
];

export const isOwned = ({ field_name: name }: Field) => OWNED.includes(name);

/**
 * A form's name is read as a path. A field placed on "x" shows up on "x" and "x/y", but not on
 * "xy", because the prefix is compared with its slash.
 */
export const formOf = ({ fields }: RemitBook, form: "sender" | "payee" | Corridor): Field[] => {
  const name = typeof form === "string" ? form : nameOf(form);
  return fields.filter(({ on }) => on.some((part) => name === part || name.startsWith(`${part}/`)));
};

/**
 * Setting `on` to undefined drops it from the JSON without touching the book's own field.
 */
export const shown = (field: Field) => ({ ...field, on: undefined });

type Refusal = { field: string; reason: string };

/**
 * The pattern demands four, two and two digits, and the parser must accept the day. Turning the
 * time back into text then exposes a day that doesn't exist, such as 31 April, if the parser moved
 * it to 1 May.
 */
const isDay = (text: string) => {
  const time = Date.parse(`${text}T00:00:00Z`);
  return (
    /^\d{4}-\d\d-\d\d$/.test(text) &&
    !Number.isNaN(time) &&
    new Date(time).toISOString().startsWith(text)
  );
};

function isInPattern(pattern: string, value: string): boolean {
  // Only a "(?i)" at the very start is understood. "(?i)^ab$" becomes /^ab$/i and accepts "AB".
  const ignoresCase = pattern.startsWith("(?i)");
  return new RegExp(ignoresCase ? pattern.slice(4) : pattern, ignoresCase ? "i" : "").test(value);
}

/** What is wrong with one value; nothing when it is fine. */
function fault(field: Field, value: string, all: Values): string | undefined {
  const { fixed_value: fixed, field_type: type, select_values: choices, regex } = field;
  const length = Array.from(value).length;
  // The order of the checks matters from here on: a fixed value overrules everything else,
  // including the length limits and choices below.
  if (fixed) return value === fixed ? undefined : `must be ${fixed}`;
  // An optional field may stay empty whatever its other rules say. An empty file field is let
  // through even when it's required.
  if (!value) return field.required && type !== "file" ? "is missing" : undefined;
  if (length < (field.min_len ?? 0)) return "is too short";
  // Both limits are inclusive. Without its own limit, a field takes up to 200 characters.
  if (length > (field.max_len ?? 200)) return "is too long";
  if (type === "date") {
    if (!isDay(value)) return "is no date";
    // setFullYear moves the current moment back by 18 years, and a later birth date is refused.
    // Other date fields only need to be real dates.
    const adultSince = new Date();
    adultSince.setFullYear(adultSince.getFullYear() - 18);
    if (field.field_name === "dateOfBirth" && Date.parse(value) > adultSince.getTime()) {
      return "is too young";
    }
  }
  if (choices && !choices.some(({ valueId }) => valueId === value)) return "is no choice";
  if (regex && !isInPattern(regex, value)) return "has another form";
  if (field.depends_on) {
    // `all` is needed because a city is only valid together with the state chosen in the field
    // that `depends_on` names. Without a known state, no city fits.
    const cities = BANK_CITIES[all[field.depends_on] ?? ""] ?? [];
    if (!cities.some(({ valueId }) => valueId === value)) return "does not lie in that state";
  }
  // Nothing that the wallet could know.
  if (field.field_name === "accountNumber" && /^0+$/.test(value)) return "No bank has this account";
  return undefined;
}

/**
 * An empty list lets the caller go on. Otherwise this throws, so the code after it can rely on
 * accepted values.
 */
export function refuseFields(refused: Refusal[]): void {
  if (refused.length > 0) {
    throw new Reply(422, { error: "Some fields were refused.", fields: refused });
  }
}

/** Throws what is to be said of the values, each under the name of its field. */
export function checkValues(fields: Field[], values: Values, more: Refusal[] = []): void {
  const known = new Set(fields.map(({ field_name: name }) => name));
  // The order in the reply is fixed: names the form doesn't have, then faults in the form's own
  // order, then those handed in through `more`.
  refuseFields([
    ...Object.keys(values)
      .filter((name) => !known.has(name))
      .map((name) => ({ field: name, reason: "is not asked for" })),
    ...fields.flatMap((field) => {
      // Problems with these fields have to come in through `more`, because nothing here looks at
      // their values.
      if (isOwned(field)) return [];
      const reason = fault(field, values[field.field_name] ?? "", values);
      return reason ? [{ field: field.field_name, reason }] : [];
    }),
    ...more,
  ]);
}

/** A corridor's form, filled with what the user has saved as far as the corridor takes it. */
export function filledForm(book: RemitBook, user: RemitUser, corridor: Corridor, payeeId?: string) {
  // An unknown ID isn't an error here. The form is then filled from the sender alone.
  const payee = user.payees.find(({ id }) => id === payeeId);
  const saved: Values = { ...user.sender?.fields, ...payee?.fields };
  return formOf(book, corridor).map((field) => {
    const value = isOwned(field) ? "" : (saved[field.field_name] ?? "");
    // The saved values also serve as the surroundings, so a saved city is judged against the saved
    // state.
    const reason = value && fault(field, value, saved);
    return { ...shown(field), value: reason ? "" : value, prefill_note: reason || undefined };
  });
}

/** The fields that the service owns have to say what the rest of the request says. */
export function checkOwned(
  fields: Field[],
  values: Values,
  corridor: Corridor,
  amount: string,
): Refusal[] {
  // Each test compares with the corridor or amount that the request itself named, not with
  // anything saved.
  const wanted: Record<string, (value: string) => boolean> = {
    payoutCurrency: (value) => value === corridor.payout_currency,
    transferType: (value) => value === corridor.transfer_type_id,
    payoutMethod: (value) => value === corridor.payout_method_id,
    transferAmount: (value) => Number(value) === Number(amount),
  };
  return fields.filter(isOwned).flatMap((field) => {
    const { field_name: name, fixed_value: fixed } = field;
    const value = values[name];
    // For these the mere presence of the key is refused, even with an empty or correct value.
    if (name === "merchantOrderNo" || fixed) {
      return value === undefined ? [] : [{ field: name, reason: "is not for the user to say" }];
    }
    // A name without an entry in `wanted` ends up refused, because the optional call gives
    // undefined.
    return value !== undefined && wanted[name]?.(value)
      ? []
      : [{ field: name, reason: "does not agree with the request" }];
  });
}
