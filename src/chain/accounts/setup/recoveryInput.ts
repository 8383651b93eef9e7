// What a user types or pastes to recover an account: a recovery phrase, or the private key of a legacy account.
import { validateMnemonic } from "@scure/bip39";
import { wordlist } from "@scure/bip39/wordlists/english.js";
import { LENGTH_MNEMONIC, MNEMONIC_WORD_COUNTS } from "@/base/config/constants";
import type { TextKey } from "@/i18n/keys";

/** "unknown": a valid phrase, but only the user knows which kind of account it belongs to. */
export type MnemonicType = "Legacy" | "DAZ" | "unknown" | "invalid";

/** Determines a phrase's type. `joinedWords`: in lower case, separated by commas. */
type MnemonicClassifier = (joinedWords: string) => MnemonicType;

/** Legacy phrases have the same word list and checksum as others, but always 24 words. */
export function checkMnemonics(joinedWords: string): MnemonicType {
  const words = joinedWords.split(",");
  if (!validateMnemonic(words.join(" "), wordlist)) return "invalid";
  return words.length === LENGTH_MNEMONIC ? "unknown" : "DAZ";
}

export type RecoveryInput =
  | { kind: "privateKey"; privateKey: string }
  | { kind: "phrase"; words: string[]; type: MnemonicType };

export const PRIVATE_KEY_REGEX = /^(0x)?[0-9a-f]{264}$/i;

/** A valid phrase that doesn't have 24 words can't be a legacy phrase, whatever `check` says. */
function classify(words: string[], check: MnemonicClassifier): MnemonicType {
  if (!MNEMONIC_WORD_COUNTS.includes(words.length)) return "invalid";
  const type = check(words.join(","));
  if (words.length === LENGTH_MNEMONIC) return type;
  return { Legacy: "invalid", unknown: "DAZ", DAZ: "DAZ", invalid: "invalid" }[
    type
  ] as MnemonicType;
}

/** Leaves only words and single spaces, since pasted phrases can have commas or line breaks between the words. */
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

/** What the field shows once the user leaves it. */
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
