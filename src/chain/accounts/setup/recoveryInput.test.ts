/*
 * Checks how recovery input is classified and how typed account names are cleaned. The constants
 * are valid inputs, and the cases damage or reformat them.
 */
import { cleanAccountName } from "@/user/accounts/accountName";
import { parseRecoveryInput, tidyRecoveryText } from "./recoveryInput";

const TWELVE = "legal winner thank year wave sausage worth useful legal winner thank yellow";
const TWENTY_FOUR = `${"abandon ".repeat(23)}art`;
/**
 * 2 × 132 = 264 hex digits, the exact length that the key pattern wants, in mixed case because the
 * pattern ignores case.
 */
const KEY = "aB".repeat(132);

const typeOf = (text: string) => {
  const input = parseRecoveryInput(text);
  return input.kind === "phrase" ? input.type : input.kind;
};

// "year" is in the word list, so the wrong last word fails only because of the checksum. The key
// without its first digit has 263 digits, so it's treated as a phrase of one word.
test.each([
  ["twelve words", TWELVE, "DAZ"],
  [
    "words in capitals, with commas and line breaks",
    TWELVE.toUpperCase().replace(/ /g, ",\n"),
    "DAZ",
  ],
  ["24 words, which may also be a legacy phrase", TWENTY_FOUR, "unknown"],
  ["a wrong last word", TWELVE.replace("yellow", "year"), "invalid"],
  ["thirteen words", `${TWELVE} year`, "invalid"],
  ["a private key", KEY, "privateKey"],
  ["a private key with line breaks", `0x${KEY.slice(0, 90)}\n${KEY.slice(90)}`, "privateKey"],
  ["a key that's missing a digit", KEY.slice(1), "invalid"],
])("the type of recovery input is recognized for %s", (_, text, type) => {
  expect(typeOf(text)).toBe(type);
  // Tidying the field when the user leaves it must not change what the input is recognized as.
  expect(typeOf(tidyRecoveryText(text))).toBe(type);
});

test("a phrase counts as legacy only if it has 24 words, whatever the classifier says", () => {
  const legacy = () => "Legacy" as const;
  expect(parseRecoveryInput(TWENTY_FOUR, legacy)).toMatchObject({ type: "Legacy" });
  expect(parseRecoveryInput(TWELVE, legacy)).toMatchObject({ type: "invalid" });
});

test.each([
  [" a/b", "ab"],
  ["a   b", "a b"],
  ["a ", "a "],
  ["a  ", "a"],
])("a name typed as %j becomes %j", (typed, name) => {
  expect(cleanAccountName(typed)).toBe(name);
});
