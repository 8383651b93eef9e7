import type { PrivacyLevel } from "@/base/config/constants";
import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";

type AccountRecord = {
  name: string;
  /** Missing in older records, which count as `MAIN_NET`. */
  networkMode?: string;
  userID?: string;
  shortAddress?: string;
  kelvAddress?: string;
};

/**
 * Secrets may be missing until they've been read from the vault. `privateKey`, `viewKey`, and `serialNumberKey` are
 * aliases of `spendKeyRootSeed`, `valueRootSeed`, and `serialNumberRootSeed`.
 */
export type DAZAccount = AccountRecord & {
  detectorRootKey: string;
  privacyLevel?: PrivacyLevel;
  pseudonymShortAddressLegacy?: string;
  pseudonymLongAddressLegacy?: string;
  address?: {
    fullPrivacy?: string;
    fullPrivacyShort?: string;
    pseudonym?: string;
    pseudonymShort?: string;
    pseudonymCT?: string;
    pseudonymCTShort?: string;
  };
  mnemonic?: string[];
  spendKeyRootSeed?: string;
  serialNumberRootSeed?: string;
  valueRootSeed?: string;
  valueRootSeedNvt?: string;
  publicRandRootSeed?: string;
  privateKey?: string;
  viewKey?: string;
  serialNumberKey?: string;
};

export type LegacyAccount = AccountRecord & {
  detectorRootKey?: undefined;
  fingerprint?: string;
  privateKey?: string;
  spendKey?: string;
  viewKey?: string;
  serialNumberKey?: string;
};

export type UserAccount = DAZAccount | LegacyAccount;

export const isDAZAccount = (account: UserAccount): account is DAZAccount =>
  "detectorRootKey" in account;

export const accountIdentity = (account: UserAccount): string =>
  account.userID || account.shortAddress || account.name;

/** Whether this is the account's short address, or the one it had before its upgrade. */
export const isAddressOf = (account: UserAccount, shortAddress: string): boolean =>
  account.shortAddress === shortAddress ||
  (isDAZAccount(account) && account.pseudonymShortAddressLegacy === shortAddress);

export const accountNetworkMode = (account: UserAccount): string =>
  account.networkMode || DEFAULT_NETWORK_MODE.MAIN_NET;
