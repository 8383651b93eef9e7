// What older versions of the app have left in "user-storage". The steps and their values are never
// changed after a release.
import { inferPrivacyLevelFromAddress } from "@/base/addresses/addresses";
import { isDAZAccount, type UserAccount } from "./account";

export const ACCOUNT_DATA_VERSION = 2;

const hasNoLevel = (account: UserAccount): boolean =>
  isDAZAccount(account) && !account.privacyLevel && !!account.shortAddress;

function withLevelOfAddress(account: UserAccount): UserAccount {
  if (!hasNoLevel(account)) return account;
  const privacyLevel = inferPrivacyLevelFromAddress(account.shortAddress ?? "");
  return privacyLevel ? ({ ...account, privacyLevel } as UserAccount) : account;
}

const withLevelOfToday = (account: UserAccount): UserAccount =>
  isDAZAccount(account) && String(account.privacyLevel).toLowerCase() === "pseudonymct"
    ? ({ ...account, privacyLevel: "pseudonym" } as UserAccount)
    : account;

/** Records without a level are looked at on every start: an import may bring one at any time. */
export function bringAccountsUpToDate(
  accounts: UserAccount[],
  migrationVersion: number,
): UserAccount[] {
  const records = accounts.filter((account) => account !== null && typeof account === "object");
  const renamed = migrationVersion < ACCOUNT_DATA_VERSION ? records.map(withLevelOfToday) : records;
  return renamed.map(withLevelOfAddress);
}

/** Store version 0 kept a second list of the accounts, by network. */
export function dropSecondList(saved: unknown): unknown {
  const { accountsByNetworkMode: _, ...rest } = saved as Record<string, unknown>;
  return rest;
}
