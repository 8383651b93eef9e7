// Names are unique over all networks: wallets on other chains are kept under them.
import type { TextKey } from "@/i18n/keys";
import type { UserAccount } from "./account";

export const MAX_LENGTH_ACCOUNT_NAME = 16;
export const VALIDATE_SPECIAL_CHARACTER = /\//g;
export const TAIL_WHITESPACE_REGEX = / {2,}$/;
export const MID_WHITESPACE_REGEX = / {2,}/g;

/** Applied while the user types: one space at the end must stay, or no second word could follow. */
export const cleanAccountName = (typed: string): string =>
  typed
    .replace(VALIDATE_SPECIAL_CHARACTER, "")
    .replace(TAIL_WHITESPACE_REGEX, "")
    .replace(MID_WHITESPACE_REGEX, " ")
    .trimStart();

export const isNameTaken = (name: string, accounts: readonly UserAccount[]): boolean =>
  accounts.some((account) => account.name === name);

/** What is wrong with a name for a new account. */
export function nameProblem(name: string, accounts: readonly UserAccount[]): TextKey | undefined {
  if (name === "") return "wallet:createAccount.emptyField";
  if (name.length > MAX_LENGTH_ACCOUNT_NAME)
    return "wallet:createAccount.accountNameMaxLengthError";
  return isNameTaken(name, accounts) ? "common:accountNameExisted" : undefined;
}

/** `amount` names of the form "Ada-0", "Ada-1": the first ones that no account has yet. */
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
