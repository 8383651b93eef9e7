import { PrivacyLevel } from "@/base/config/constants";
import { accountIdentity, accountNetworkMode, type UserAccount } from "./account";

const tell = (outcome: string, ...details: unknown[]) =>
  console.info(`[AccountUpgrade] ${outcome}`, ...details);

/**
 * Pseudonym accounts of older versions go by their plain address and must get the one for confidential tokens
 * before they are used. Records of today name the plain address beside their own.
 */
export function checkAccountNeedsUpgrade(account: UserAccount | undefined): boolean {
  if (!account) {
    tell("No account provided");
    return false;
  }
  const who = `Account "${account.name}"`;
  if (!account.detectorRootKey) {
    tell(`${who} is a Legacy account, no upgrade needed`);
    return false;
  }
  const { privacyLevel, shortAddress, pseudonymShortAddressLegacy: plainAddress } = account;
  if (privacyLevel === PrivacyLevel.fullPrivacy) {
    tell(`${who} is fullPrivacy, no upgrade needed`);
    return false;
  }
  if (privacyLevel === PrivacyLevel.pseudonym && !plainAddress) {
    tell(`${who} NEEDS UPGRADE:`, { privacyLevel, shortAddress, plainAddress });
    return true;
  }
  tell(`${who} does not need upgrade:`, privacyLevel, plainAddress ? "exists" : "missing");
  return false;
}

const putOff = new Set<string>();
const markOf = (account: UserAccount) =>
  `${accountNetworkMode(account)} ${accountIdentity(account)}`;

/** For an upgrade that failed and that the user has left: the wallet no longer leads to it in this run. */
export const putOffUpgrade = (account: UserAccount): void => void putOff.add(markOf(account));

/** Until it is done or put off, nothing else is to be done with the account. */
export const isUpgradeDue = (account: UserAccount | undefined): boolean =>
  account !== undefined && !putOff.has(markOf(account)) && checkAccountNeedsUpgrade(account);
