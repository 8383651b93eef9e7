/*
 * Tests the form's rules without rendering anything: validation, dates, titles and order, the
 * payload, banners, refilling and dependencies. Field descriptions come from one small helper, and
 * a fixed date is passed wherever the result depends on the current day. Most expectations compare
 * message keys rather than translated text, so the wording can change freely.
 */
import { HttpError } from "@/base/http/httpError";
import type { BrelRemitFieldRecord } from "../../client/remitCalls";
import { isRemitAdultBirthDate, isRemitDate, remitDateYearRange } from "./remitDates";
import { remitFieldTitle, sortRemitFields } from "./remitFields";
import { createRemitForm, dependentsOf } from "./remitForm";
import { remitBanner } from "./remitMessage";
import { remitFieldPayload, validateRemitField } from "./remitValidation";

/**
 * An optional text field called "name" unless the test overrides its members.
 */
const field = (members: Partial<BrelRemitFieldRecord> = {}): BrelRemitFieldRecord => ({
  field_name: "name",
  field_type: "input",
  ...members,
});

/**
 * December 26, 2026, at 23:00 local time, as months count from 0. The late hour checks that ages
 * go by the local calendar day and not by the time.
 */
const TODAY = new Date(2026, 11, 26, 23);

// Each row holds a description, the field's members, the value and the last part of the expected
// message key, or `undefined` for a valid value. The two Chinese characters take four UTF-16 units
// but count as two, because the length is counted in code points.
test.each<[string, Partial<BrelRemitFieldRecord>, string, string | undefined]>([
  ["a fixed value that is left empty", { fixed_value: " A ", required: true }, "", undefined],
  ["a value other than the fixed one", { fixed_value: "A" }, "B", "mustBe"],
  ["only spaces in a required field", { required: true }, "  ", "required"],
  ["an empty optional field with a pattern", { regex: "^x$" }, "", undefined],
  ["two Chinese characters", { max_len: 2 }, "𠮷𠮷", undefined],
  ["one character too many", { max_len: 2 }, "abc", "maxLen"],
  ["a case-insensitive pattern", { regex: "(?i)^[a-z]+$" }, "ABC", undefined],
  ["a pattern that matches part of the value", { regex: "[0-9]" }, "a1b", undefined],
  ["a pattern that JavaScript can't parse", { regex: "(?s)x" }, "y", undefined],
  [
    "a value that doesn't match its pattern",
    { regex: "^x$", field_description: "an x" },
    "y",
    "patternDescribed",
  ],
  [
    "a value that isn't among the options",
    { field_type: " Select ", select_values: [{ valueId: "1" }] },
    "2",
    "option",
  ],
  [
    "any text in a select field without options",
    { field_type: "select", select_values: [] },
    "2",
    undefined,
  ],
  ["a day that doesn't exist", { field_type: "date" }, "2023-02-29", "date"],
  [
    "the birth date of someone who turns 18 tomorrow",
    { field_type: "date", field_name: "dob" },
    "2008-12-27",
    "underage",
  ],
  [
    "the birth date of someone who turns 18 today",
    { field_type: "date", field_name: "dob" },
    "2008-12-26",
    undefined,
  ],
])("validation of %s", (_, members, value, key) => {
  const error = validateRemitField(field(members), value, TODAY);
  // `key &&` keeps `undefined` as it is, so valid values are expected to give no error at all.
  expect(error?.key).toBe(key && `remit:validation.${key}`);
});

test("an invalid value shows the service's own message, in Chinese or English", () => {
  // "a" is shorter than 3, so the length check fails and its message carries the service's text.
  const given = field({ min_len: 3, message_en: " Longer! ", message_zh: "太短" });
  // German has no message of its own and gets the English one, trimmed.
  expect(validateRemitField(given, "a", TODAY, "de")?.text).toBe("Longer!");
  expect(validateRemitField(given, "a", TODAY, "zh-HK")?.text).toBe("太短");
});

test("dates must exist, senders must be adults, and the years on offer depend on the field's name", () => {
  expect(isRemitDate("2024-02-29")).toBe(true);
  // The first text has the right format but no such month. The others fail on the format, as they
  // lack digits.
  expect(["2024-13-01", "24-01-01", "2024-1-1"].some(isRemitDate)).toBe(false);
  // 2026 isn't a leap year.
  expect(isRemitAdultBirthDate("2008-02-29", new Date(2026, 1, 28))).toBe(false);
  // Eighteen years before March 1, 2026 is March 1, 2008, which is after the birth date. A day
  // earlier, the limit is still February 28, 2008.
  expect(isRemitAdultBirthDate("2008-02-29", new Date(2026, 2, 1))).toBe(true);
  const range = (name: string) => remitDateYearRange(field({ field_name: name }), TODAY);
  // "validUntil" contains "valid", so the range starts this year and runs 30 years ahead.
  expect(range("validUntil")).toEqual({ minYear: 2026, maxYear: 2056 });
  // "issueDate" contains "issue", so the range ends this year and reaches 100 years back.
  expect(range("issueDate")).toEqual({ minYear: 1926, maxYear: 2026 });
});

test("fields are in the service's order, with the best title available", () => {
  // "d" and "c" have no `sorting`. Both count as infinite, and since equal positions are compared
  // by name, "c" comes before "d".
  const fields = ([["b", 2], ["d"], ["a", 1], ["c"]] as const).map(([name, sorting]) =>
    field({ field_name: name, sorting }),
  );
  expect(sortRemitFields(fields).map(({ field_name: name }) => name)).toEqual(["a", "b", "c", "d"]);
  // The title is blank and a label of one character is passed over, which leaves the field's name.
  expect(remitFieldTitle(field({ field_title: " ", field_label: "x" }))).toBe("name");
  expect(remitFieldTitle(field({ field_title: "A", field_title_zh: "甲" }), "zh-CN")).toBe("甲");
});

test("only supported fields with a value are sent", () => {
  const fields = [
    field({ field_name: "a" }),
    field({ field_name: "b", fixed_value: " B " }),
    field({ field_name: "c" }),
    field({ field_name: "d", field_type: "file" }),
  ];
  // "a" is trimmed, the fixed value of "b" wins over the "x" in the form, "c" is blank, and "d" is
  // a document.
  expect(remitFieldPayload(fields, { a: " A ", b: "x", c: " ", d: "D" })).toEqual({
    a: "A",
    b: "B",
  });
});

test("the banner names rejected fields that the form doesn't show", () => {
  // Builds a failed response with the given status and, optionally, a list of rejected fields.
  const failure = (status: number, fields?: object[]) =>
    new HttpError("ERR_BAD_STATUS", "", { status, headers: {}, data: { error: "No.", fields } });
  const refused = [
    { field: "iban", reason: "is wrong" },
    { field: "city", reason: "" },
  ];
  const iban = field({ field_name: "iban" });
  // The status 409 decides the banner before the rejected fields are looked at.
  expect(remitBanner(failure(409, refused), [iban]).key).toBe("remit:errors.intentProcessing");
  // "iban" is on the page and shows its own error, so the banner names just "city". The empty
  // reason leaves no trailing space.
  expect(remitBanner(failure(422, refused), [iban]).params).toEqual({ detail: "city" });
  // With only "iban" rejected, nothing is hidden, and the banner points to the marked fields.
  expect(remitBanner(failure(422, refused.slice(0, 1)), [iban]).key).toBe("remit:errors.fixMarked");
  expect(remitBanner(failure(500)).params).toEqual({ detail: "500 No." });
});

test("new values from the service don't overwrite the user's input, but another record's values replace everything", () => {
  const form = createRemitForm({ account: "1", name: "Mum", city: "X" });
  form.setValue("account", "2");
  // The account differs but was changed by the user, and the rest is equal, so nothing is updated.
  expect(form.fill("a", { account: "1", name: "Mum", city: "X" })).toBe(false);
  // The new name is taken over, and "city", which is missing from the new values, is emptied. The
  // account stays "2".
  expect(form.fill("a", { account: "3", name: "Mom" })).toBe(true);
  expect(form.values()).toEqual({ account: "2", name: "Mom", city: "" });

  const other = { account: "4" };
  // Another source drops the user's account too, along with the names that the new values lack.
  expect(form.fill("b", other)).toBe(true);
  expect(form.values()).toEqual(other);
  form.setValue("account", "5");
  // Return to this record from one whose values never arrived.
  form.fill("c", undefined);
  // The call for "c" cleared the remembered source. Otherwise "b" would count as the same source,
  // and the account would stay "5".
  expect(form.fill("b", other)).toBe(true);
  expect(form.values()).toEqual(other);
});

// The three fields form a circle. From "state" the search finds "city", then "bank", and stops
// because "state" is already in the list.
test("finds the fields that depend on a field, directly or indirectly", () => {
  const fields = [
    field({ field_name: "bank", depends_on: "city" }),
    field({ field_name: "city", depends_on: "state" }),
    field({ field_name: "state", depends_on: "bank" }),
  ];
  expect(dependentsOf(fields, "state")).toEqual(["city", "bank"]);
});
