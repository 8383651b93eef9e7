// Migrates what older versions of the app saved in "user-storage". Once released, these steps must never change.
import { inferPrivacyLevelFromAddress } from "@/base/addresses/addresses";
import { isDAZAccount, type UserAccount } from "./account";

export const ACCOUNT_DATA_VERSION = 2;

const hasNoLevel = (account: UserAccount): boolean =>
  isDAZAccount(account) && !account.privacyLevel && !!account.shortAddress;

function withInferredLevel(account: UserAccount): UserAccount {
  if (!hasNoLevel(account)) return account;
  const privacyLevel = inferPrivacyLevelFromAddress(account.shortAddress ?? "");
  return privacyLevel ? ({ ...account, privacyLevel } as UserAccount) : account;
}

const withCurrentLevel = (account: UserAccount): UserAccount =>
  isDAZAccount(account) && String(account.privacyLevel).toLowerCase() === "pseudonymct"
    ? ({ ...account, privacyLevel: "pseudonym" } as UserAccount)
    : account;

/** A missing privacy level is filled in at every startup, whatever the version. */
export function migrateAccounts(accounts: UserAccount[], migrationVersion: number): UserAccount[] {
  const records = accounts.filter((account) => account !== null && typeof account === "object");
  const renamed = migrationVersion < ACCOUNT_DATA_VERSION ? records.map(withCurrentLevel) : records;
  return renamed.map(withInferredLevel);
}

/** Version 0 of the store also had a second list of the accounts, by network. */
export function dropAccountsByNetwork(saved: unknown): unknown {
  const { accountsByNetworkMode: _, ...rest } = saved as Record<string, unknown>;
  return rest;
}
