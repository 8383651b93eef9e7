// Only a date field's name shows what kind of date it is.
import type { BrelRemitFieldRecord } from "../../client/remitCalls";

export const MIN_SENDER_AGE_YEARS = 18;

const hasWord = ({ field_name: name }: BrelRemitFieldRecord, words: readonly string[]) =>
  words.some((word) => name.trim().toLowerCase().includes(word));

export const isRemitBirthField = (field: BrelRemitFieldRecord): boolean =>
  hasWord(field, ["birth", "dob"]);

/** The years that the date picker offers. */
export function remitDateYearRange(field: BrelRemitFieldRecord, today = new Date()) {
  const year = today.getFullYear();
  if (isRemitBirthField(field)) {
    return { minYear: year - 100, maxYear: year - MIN_SENDER_AGE_YEARS };
  }
  if (hasWord(field, ["expire", "expiry", "valid"])) return { minYear: year, maxYear: year + 30 };
  return { minYear: year - 100, maxYear: hasWord(field, ["issue"]) ? year : year + 30 };
}

/** Requires the format "2024-02-29" and a day that exists. */
export function isRemitDate(text: string): boolean {
  if (!/^\d{4}-\d\d-\d\d$/.test(text)) return false;
  const date = new Date(`${text}T00:00:00Z`);
  return !Number.isNaN(date.getTime()) && date.toISOString().slice(0, 10) === text;
}

/** Someone born on February 29 comes of age on March 1. */
export function isRemitAdultBirthDate(text: string, today = new Date()): boolean {
  const [year = 0, month = 1, day = 1] = text.split("-").map(Number);
  const latest = new Date(today.getFullYear(), today.getMonth(), today.getDate());
  latest.setFullYear(latest.getFullYear() - MIN_SENDER_AGE_YEARS);
  const birth = new Date(2000, month - 1, day);
  birth.setFullYear(year, month - 1, day);
  return birth <= latest;
}
