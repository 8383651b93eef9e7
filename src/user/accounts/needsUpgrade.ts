import { PrivacyLevel } from "@/base/config/constants";
import { accountIdentity, accountNetworkMode, type UserAccount } from "./account";

const log = (outcome: string, ...details: unknown[]) =>
  console.info(`[AccountUpgrade] ${outcome}`, ...details);

/**
 * Pseudonym accounts of older versions go by their plain address and must get the one for confidential tokens
 * before they are used. Records of today name the plain address beside their own.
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

/** For an upgrade that failed and that the user has left: the wallet no longer leads to it in this run. */
export const postponeUpgrade = (account: UserAccount): void =>
  void postponed.add(accountId(account));

/** Until it is done or put off, nothing else is to be done with the account. */
export const isUpgradeDue = (account: UserAccount | undefined): boolean =>
  account !== undefined && !postponed.has(accountId(account)) && checkAccountNeedsUpgrade(account);
