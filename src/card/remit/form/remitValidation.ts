// Checks values against the service's field descriptions, and collects the ones to send.
import { DEFAULT_LANG } from "@/i18n/languages";
import type { BrelRemitFieldRecord } from "../../client/remitCalls";
import {
  isRemitAdultBirthDate,
  isRemitBirthField,
  isRemitDate,
  MIN_SENDER_AGE_YEARS,
} from "./remitDates";
import {
  fieldType,
  fixedValue,
  isSupportedFieldType,
  remitFieldDescription,
  remitFieldMessage,
  selectOptions,
  type RemitValues,
} from "./remitFields";
import type { RemitErrors, RemitMessage } from "./remitMessage";

/**
 * Recognized only at the start of a pattern, where `compileRegex` replaces it with JavaScript's
 * `i` flag.
 */
const IGNORE_CASE_FLAG = "(?i)";

/** The service's patterns are written for another regex engine. Ignores those that JavaScript can't parse. */
function compileRegex(pattern = ""): RegExp | undefined {
  const given = pattern.trim();
  const ignoresCase = given.startsWith(IGNORE_CASE_FLAG);
  const source = ignoresCase ? given.slice(IGNORE_CASE_FLAG.length) : given;
  if (!given) return undefined;
  try {
    // No anchors are added, so a pattern may match any part of the value: "[0-9]" accepts "a1b".
    return new RegExp(source, ignoresCase ? "i" : "");
  } catch {
    // The caller treats a missing pattern as a match, so a pattern that can't be parsed never
    // blocks the user.
    return undefined;
  }
}

/** Why a value is invalid, or undefined if it's fine. */
export function validateRemitField(
  field: BrelRemitFieldRecord,
  given: string,
  today = new Date(),
  language: string = DEFAULT_LANG,
): RemitMessage | undefined {
  const value = given.trim();
  const fixed = fixedValue(field);
  // A fixed value skips all other checks. An empty input is fine even in a required field, since
  // `remitFieldPayload` sends the fixed value anyway.
  if (fixed) {
    const isOther = value !== "" && value !== fixed;
    return isOther ? { key: "remit:validation.mustBe", params: { value: fixed } } : undefined;
  }
  // Empty optional values stop here, so a minimum length or a pattern applies only once something
  // is filled in.
  if (!value) return field.required ? { key: "remit:validation.required" } : undefined;

  const serviceText = remitFieldMessage(field, language);
  // Spread into the errors below. It has no `text` member if the service gave no message, because
  // `remitErrorText` would show an empty string instead of the translation.
  const own = serviceText ? { text: serviceText } : {};
  // Counts code points, so a character outside the basic Unicode range counts as one, not two.
  const length = Array.from(value).length;
  const { min_len: least, max_len: most } = field;
  if (least !== undefined && length < least) {
    return { key: "remit:validation.minLen", params: { count: least }, ...own };
  }
  if (most !== undefined && length > most) {
    return { key: "remit:validation.maxLen", params: { count: most }, ...own };
  }
  const type = fieldType(field);
  if (type === "date") {
    // Must come before the age check, which splits the text into numbers without checking its
    // format.
    if (!isRemitDate(value)) return { key: "remit:validation.date" };
    if (isRemitBirthField(field) && !isRemitAdultBirthDate(value, today)) {
      return { key: "remit:validation.underage", params: { years: MIN_SENDER_AGE_YEARS } };
    }
  }
  const options = selectOptions(field);
  // A select field without options is shown as a text field, so its value can't be checked against
  // a list.
  const isChoice = type === "select" && options.length > 0;
  if (isChoice && !options.some(({ valueId }) => valueId === value)) {
    return { key: "remit:validation.option" };
  }
  // Only a definite mismatch gives `false`. A match and a missing pattern both pass.
  if (compileRegex(field.regex)?.test(value) !== false) return undefined;
  const description = remitFieldDescription(field, language);
  // The service's own message comes first, then the field's description, then the general text.
  return !serviceText && description
    ? { key: "remit:validation.patternDescribed", params: { description } }
    : { key: "remit:validation.pattern", ...own };
}

export function validateRemitFields(
  fields: readonly BrelRemitFieldRecord[],
  values: RemitValues,
  language: string = DEFAULT_LANG,
): RemitErrors {
  // Read once, so that all fields are checked against the same day even around midnight.
  const today = new Date();
  // Documents are skipped, as the user has no way to fill them in. Valid fields add no entry, so
  // an empty result means that every checked field passed.
  return Object.fromEntries(
    fields.filter(isSupportedFieldType).flatMap((field): [string, RemitMessage][] => {
      const name = field.field_name;
      const error = validateRemitField(field, values[name] ?? "", today, language);
      return error ? [[name, error]] : [];
    }),
  );
}

/** The values to send, without documents and empty fields. */
export const remitFieldPayload = (
  fields: readonly BrelRemitFieldRecord[],
  values: RemitValues,
): Record<string, string> =>
  Object.fromEntries(
    fields
      .filter(isSupportedFieldType)
      .map((field): [string, string] => [
        field.field_name,
        fixedValue(field) || (values[field.field_name]?.trim() ?? ""),
      ])
      .filter(([, value]) => value !== ""),
  );
