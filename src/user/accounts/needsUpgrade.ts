import { PrivacyLevel } from "@/base/config/constants";
import { accountIdentity, accountNetworkMode, type UserAccount } from "./account";

const log = (outcome: string, ...details: unknown[]) =>
  console.info(`[AccountUpgrade] ${outcome}`, ...details);

/**
 * Pseudonym accounts from older versions use their plain address, and must be upgraded to an address for confidential
 * tokens. Current records keep the plain address in `pseudonymShortAddressLegacy`.
 */
export function checkAccountNeedsUpgrade(account: UserAccount | undefined): boolean {
  if (!account) {
    log("No account provided");
    return false;
  }
  const label = `Account "${account.name}"`;
  if (!account.detectorRootKey) {
    log(`${label} is a Legacy account, no upgrade needed`);
    return false;
  }
  const { privacyLevel, shortAddress, pseudonymShortAddressLegacy: plainAddress } = account;
  if (privacyLevel === PrivacyLevel.fullPrivacy) {
    log(`${label} is fullPrivacy, no upgrade needed`);
    return false;
  }
  if (privacyLevel === PrivacyLevel.pseudonym && !plainAddress) {
    log(`${label} NEEDS UPGRADE:`, { privacyLevel, shortAddress, plainAddress });
    return true;
  }
  log(`${label} does not need upgrade:`, privacyLevel, plainAddress ? "exists" : "missing");
  return false;
}

const postponed = new Set<string>();
const accountId = (account: UserAccount) =>
  `${accountNetworkMode(account)} ${accountIdentity(account)}`;

/**
 * Call this when the user leaves an upgrade that failed. The wallet won't open that upgrade automatically again until
 * it restarts.
 */
export const postponeUpgrade = (account: UserAccount): void =>
  void postponed.add(accountId(account));

/** While this is true, the account must not be used for anything else. */
export const isUpgradeDue = (account: UserAccount | undefined): boolean =>
  account !== undefined && !postponed.has(accountId(account)) && checkAccountNeedsUpgrade(account);
