// What a user types or pastes to get an account back: a recovery phrase, or the private key of a legacy account.
import { validateMnemonic } from "@scure/bip39";
import { wordlist } from "@scure/bip39/wordlists/english.js";
import { LENGTH_MNEMONIC, MNEMONIC_WORD_COUNTS } from "@/base/config/constants";
import type { TextKey } from "@/i18n/keys";

/** "unknown": sound words, of which only the user can say what kind of account they belong to. */
export type MnemonicType = "Legacy" | "DAZ" | "unknown" | "invalid";

/** Tells the kind of a phrase by its words in lower case, joined by commas. */
type MnemonicClassifier = (joinedWords: string) => MnemonicType;

/** Phrases of legacy accounts have the same words and the same checksum as others; only their length is fixed. */
export function checkMnemonics(joinedWords: string): MnemonicType {
  const words = joinedWords.split(",");
  if (!validateMnemonic(words.join(" "), wordlist)) return "invalid";
  return words.length === LENGTH_MNEMONIC ? "unknown" : "DAZ";
}

export type RecoveryInput =
  | { kind: "privateKey"; privateKey: string }
  | { kind: "phrase"; words: string[]; type: MnemonicType };

export const PRIVATE_KEY_REGEX = /^(0x)?[0-9a-f]{264}$/i;

/** Sound phrases of another length than the legacy one can't be legacy phrases. */
function classify(words: string[], check: MnemonicClassifier): MnemonicType {
  if (!MNEMONIC_WORD_COUNTS.includes(words.length)) return "invalid";
  const type = check(words.join(","));
  if (words.length === LENGTH_MNEMONIC) return type;
  return { Legacy: "invalid", unknown: "DAZ", DAZ: "DAZ", invalid: "invalid" }[
    type
  ] as MnemonicType;
}

/** Only words and single spaces: phrases are also pasted with commas or line breaks between the words. */
const tidyPhrase = (text: string): string =>
  text
    .replace(/[^\w\s]/g, " ")
    .replace(/\s+/g, " ")
    .trim();

export function parseRecoveryInput(
  text: string,
  check: MnemonicClassifier = checkMnemonics,
): RecoveryInput {
  // A long key is often copied with line breaks in it.
  const privateKey = text.replace(/\s+/g, "");
  if (PRIVATE_KEY_REGEX.test(privateKey)) return { kind: "privateKey", privateKey };
  const words = tidyPhrase(text).toLowerCase().split(" ");
  return { kind: "phrase", words, type: classify(words, check) };
}

/** The text as its field shows it once the user has left it. */
export function tidyRecoveryText(text: string): string {
  const input = parseRecoveryInput(text);
  return input.kind === "privateKey" ? input.privateKey : tidyPhrase(text);
}

export function recoveryProblem(text: string, input: RecoveryInput): TextKey | undefined {
  if (text.trim() === "") return "wallet:createAccount.emptyField";
  return input.kind === "phrase" && input.type === "invalid"
    ? "wallet:importAccount.invalidPrivateKeyOrMnemonicPhrase"
    : undefined;
}
