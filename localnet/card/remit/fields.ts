// How the service validates what users fill in. Some of its rules aren't known to the wallet.
import { Reply } from "../../service";
import type { RemitState, RemitUser, Values } from "./state";
import { BANK_CITIES, nameOf, type Corridor, type Field } from "./corridors";

/**
 * checkValues skips a field named here and leaves it to serviceFieldProblems. Apart from
 * "merchantOrderNo", a new name needs either a fixed value or an entry in `wanted` there, or else
 * each request that includes the field is refused.
 */
const SERVICE_FIELDS = [
  "payoutCurrency",
  "transferType",
  "payoutMethod",
  "transferAmount",
  "merchantOrderNo",
];

export const isServiceField = ({ field_name: name }: Field) => SERVICE_FIELDS.includes(name);

/**
 * A field belongs to a form if one of its `on` parts is the form's whole name or a leading run of
 * its segments. The added slash keeps matches on segment borders: for "a/b/c" the part "a/b"
 * matches, but "a/bc" and "b" don't.
 */
export const fieldsOf = ({ fields }: RemitState, form: "sender" | "payee" | Corridor): Field[] => {
  const name = typeof form === "string" ? form : nameOf(form);
  return fields.filter(({ on }) => on.some((part) => name === part || name.startsWith(`${part}/`)));
};

/**
 * JSON leaves out keys that are undefined, so `on` stays inside the service. The spread makes a
 * copy, so the field in the state keeps its own `on`.
 */
export const fieldJson = (field: Field) => ({ ...field, on: undefined });

type FieldProblem = { field: string; reason: string };

/**
 * The NaN check must come before toISOString, which throws on an invalid date. The last comparison
 * catches days that the parser rolls over: if 2023-02-30 becomes 2 March, the ISO text no longer
 * starts with the input.
 */
const isDate = (text: string) => {
  const time = Date.parse(`${text}T00:00:00Z`);
  return (
    /^\d{4}-\d\d-\d\d$/.test(text) &&
    !Number.isNaN(time) &&
    new Date(time).toISOString().startsWith(text)
  );
};

function isInPattern(pattern: string, value: string): boolean {
  // JavaScript can't be relied on to read a leading "(?i)", so it's cut off and turned into the
  // "i" flag. The pattern matches anywhere in the value unless it has its own anchors.
  const ignoresCase = pattern.startsWith("(?i)");
  return new RegExp(ignoresCase ? pattern.slice(4) : pattern, ignoresCase ? "i" : "").test(value);
}

/** What's wrong with a value. Undefined if it's valid. */
function problemWith(field: Field, value: string, all: Values): string | undefined {
  const { fixed_value: fixed, field_type: type, select_values: choices, regex } = field;
  // This counts code points, so an emoji that takes two UTF-16 units still counts as one
  // character.
  const length = Array.from(value).length;
  // A fixed value settles the matter before the empty check. Leaving such a field empty is
  // therefore a problem even if it isn't required.
  if (fixed) return value === fixed ? undefined : `must be ${fixed}`;
  // The checks below can rely on a non-empty value. A required file passes here while empty, so
  // the route that creates intents checks for it separately.
  if (!value) return field.required && type !== "file" ? "is missing" : undefined;
  if (length < (field.min_len ?? 0)) return "is too short";
  if (length > (field.max_len ?? 200)) return "is too long";
  if (type === "date") {
    if (!isDate(value)) return "isn't a valid date";
    // On 2025-06-15 at noon UTC the limit is noon on 2007-06-15. A birth date counts from midnight
    // UTC, so 2007-06-15 passes and 2007-06-16 is too young.
    const adultSince = new Date();
    adultSince.setFullYear(adultSince.getFullYear() - 18);
    if (field.field_name === "dateOfBirth" && Date.parse(value) > adultSince.getTime()) {
      return "is too young";
    }
  }
  if (choices && !choices.some(({ valueId }) => valueId === value))
    return "isn't one of the choices";
  if (regex && !isInPattern(regex, value)) return "has the wrong format";
  if (field.depends_on) {
    // The city list comes from another field of the same form. If that field is missing or names
    // an unknown state, the list is empty and every city is refused.
    const cities = BANK_CITIES[all[field.depends_on] ?? ""] ?? [];
    if (!cities.some(({ valueId }) => valueId === value)) return "isn't in that state";
  }
  // The wallet can't know this rule.
  if (field.field_name === "accountNumber" && /^0+$/.test(value)) return "No bank has this account";
  return undefined;
}

export function assertNoProblems(problems: FieldProblem[]): void {
  if (problems.length > 0) {
    throw new Reply(422, { error: "Some fields were refused.", fields: problems });
  }
}

/** Throws a reply that lists each invalid field with the reason. */
export function checkValues(fields: Field[], values: Values, more: FieldProblem[] = []): void {
  const known = new Set(fields.map(({ field_name: name }) => name));
  // All problems are collected before anything is thrown, so one reply names unknown fields,
  // invalid values and whatever the caller found itself.
  assertNoProblems([
    ...Object.keys(values)
      .filter((name) => !known.has(name))
      .map((name) => ({ field: name, reason: "is not asked for" })),
    ...fields.flatMap((field) => {
      if (isServiceField(field)) return [];
      // A field that was left out is treated as empty, which is how a required one gets reported
      // as missing.
      const reason = problemWith(field, values[field.field_name] ?? "", values);
      return reason ? [{ field: field.field_name, reason }] : [];
    }),
    ...more,
  ]);
}

/** A corridor's form, prefilled with the user's saved values where the corridor accepts them. */
export function prefilledFields(
  state: RemitState,
  user: RemitUser,
  corridor: Corridor,
  payeeId?: string,
) {
  const payee = user.payees.find(({ id }) => id === payeeId);
  // The payee is spread last, so its value wins where the sender has a field of the same name.
  // Without a payee or a sender, the spread adds nothing.
  const saved: Values = { ...user.sender?.fields, ...payee?.fields };
  return fieldsOf(state, corridor).map((field) => {
    const value = isServiceField(field) ? "" : (saved[field.field_name] ?? "");
    // An empty value isn't checked, so an untouched field carries no note about being missing. A
    // saved value that this corridor refuses is blanked, and the note says why.
    const reason = value && problemWith(field, value, saved);
    return { ...fieldJson(field), value: reason ? "" : value, prefill_note: reason || undefined };
  });
}

/**
 * Problems with the fields that the user doesn't fill in. The order number and fields with a fixed value must be left
 * out. The others must match the rest of the request.
 */
export function serviceFieldProblems(
  fields: Field[],
  values: Values,
  corridor: Corridor,
  amount: string,
): FieldProblem[] {
  const wanted: Record<string, (value: string) => boolean> = {
    payoutCurrency: (value) => value === corridor.payout_currency,
    transferType: (value) => value === corridor.transfer_type_id,
    payoutMethod: (value) => value === corridor.payout_method_id,
    // Amounts are compared as numbers, so "20.00" agrees with "20".
    transferAmount: (value) => Number(value) === Number(amount),
  };
  return fields.filter(isServiceField).flatMap((field) => {
    const { field_name: name, fixed_value: fixed } = field;
    const value = values[name];
    if (name === "merchantOrderNo" || fixed) {
      return value === undefined ? [] : [{ field: name, reason: "is not for the user to say" }];
    }
    // Leaving the field out counts as disagreement too, whether or not the field is marked as
    // required.
    return value !== undefined && wanted[name]?.(value)
      ? []
      : [{ field: name, reason: "does not agree with the request" }];
  });
}
