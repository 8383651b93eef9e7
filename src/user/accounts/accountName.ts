// New names must be unique across all networks, because wallets on other chains are stored under them.
import type { TextKey } from "@/i18n/keys";
import type { UserAccount } from "./account";

export const MAX_LENGTH_ACCOUNT_NAME = 16;
export const VALIDATE_SPECIAL_CHARACTER = /\//g;
export const TAIL_WHITESPACE_REGEX = / {2,}$/;
export const MID_WHITESPACE_REGEX = / {2,}/g;

/** Applied while the user types. One space at the end must stay, or the user couldn't type a second word. */
export const cleanAccountName = (typed: string): string =>
  typed
    .replace(VALIDATE_SPECIAL_CHARACTER, "")
    .replace(TAIL_WHITESPACE_REGEX, "")
    .replace(MID_WHITESPACE_REGEX, " ")
    .trimStart();

export const isNameTaken = (name: string, accounts: readonly UserAccount[]): boolean =>
  accounts.some((account) => account.name === name);

/** Returns the key of the error message if a new account can't have this name. */
export function nameProblem(name: string, accounts: readonly UserAccount[]): TextKey | undefined {
  if (name === "") return "wallet:createAccount.emptyField";
  if (name.length > MAX_LENGTH_ACCOUNT_NAME)
    return "wallet:createAccount.accountNameMaxLengthError";
  return isNameTaken(name, accounts) ? "common:accountNameExisted" : undefined;
}

/** Returns the first `amount` names like "Ada-0" and "Ada-1" that no account has yet. */
export function freeNames(
  base: string,
  amount: number,
  accounts: readonly UserAccount[],
): string[] {
  const names: string[] = [];
  for (let suffix = 0; names.length < amount; suffix += 1) {
    const name = `${base}-${suffix}`;
    if (!isNameTaken(name, accounts)) names.push(name);
  }
  return names;
}
