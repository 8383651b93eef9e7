/*
 * Checks the fields of a contact form and turns them into the contact to save. Both steps trim the
 * fields in the same way, so the text that was checked is the text that gets saved.
 */
import { addressRegexOf } from "@/base/addresses/recipient";
import type { NetworkMode } from "@/base/config/networkModes";
import type { TextKey } from "@/i18n/keys";
import { MAX_LENGTH_ACCOUNT_NAME } from "@/user/accounts/accountName";
import type { NewContact } from "./addressBook";
import { canonicalizeAddress, isAddressValidForChain } from "./addressRules";
import type { AddressBookChainType } from "./chains";

/** As typed. */
export type ContactFields = { nickname: string; address: string; note: string };
export type ContactProblems = Partial<Record<"nickname" | "address", TextKey>>;

export type ContactContext = {
  chainType: AddressBookChainType;
  networkMode: NetworkMode;
  /** Whether another contact has this nickname, on this chain or on one that the contact will be added to. */
  isTaken: (nickname: string) => boolean;
};

const EMPTY = "wallet:createAccount.emptyField";

/**
 * Reports only the first problem found. A name of exactly the maximum length passes. `length`
 * counts UTF-16 units, so an emoji can count as two or more.
 */
function nicknameProblem(
  nickname: string,
  isTaken: ContactContext["isTaken"],
): TextKey | undefined {
  if (nickname === "") return EMPTY;
  if (nickname.length > MAX_LENGTH_ACCOUNT_NAME) {
    return "wallet:createAccount.accountNameMaxLengthError";
  }
  return isTaken(nickname) ? "wallet:send.errorNickname" : undefined;
}

function addressProblem(
  address: string,
  { chainType, networkMode }: ContactContext,
): TextKey | undefined {
  if (address === "") return EMPTY;
  // The regex matters only for the main chain; the other chains have their own checks.
  const isValid = isAddressValidForChain(
    chainType,
    address,
    addressRegexOf(networkMode),
    networkMode,
  );
  return isValid ? undefined : "wallet:send.invalidAddress";
}

/**
 * Both keys are present even if nothing is wrong, so look at the values, not at the number of
 * keys.
 */
export const problemsOf = (fields: ContactFields, context: ContactContext): ContactProblems => ({
  nickname: nicknameProblem(fields.nickname.trim(), context.isTaken),
  address: addressProblem(fields.address.trim(), context),
});

/** Normalizes only Bitcoin and Zcash addresses. Others keep their case, which can be a checksum. */
export function contactOf(fields: ContactFields, chainType: AddressBookChainType): NewContact {
  // "BC1Q…" is saved as "bc1q…", but a base58 address that starts with "1" stays as typed, because
  // `canonicalizeAddress` lowercases only the forms in which case carries no meaning.
  const hasOneSpelling = chainType === "BTC" || chainType === "ZEC";
  const address = fields.address.trim();
  return {
    nickname: fields.nickname.trim(),
    address: hasOneSpelling ? canonicalizeAddress(address, chainType) : address,
    note: fields.note.trim() || undefined,
  };
}
