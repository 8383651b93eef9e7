// Builds an account's record from the node's response.
import { PrivacyLevel } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import type { DAZAccount, LegacyAccount } from "@/user/accounts/account";
import type { GeneratedAccount } from "../../node/dazAccount";
import type { OnboardedAccount } from "../../node/legacyAccount";

/** Without an address, the account can't receive payments or be registered with the name service. */
class MissingAddressError extends Error {
  override readonly name = "MissingAddressError";
  constructor() {
    super("The node returned no address for this account");
  }
}

type Addresses = GeneratedAccount["address"];

/**
 * Both addresses must come from the same pair. If the short one belonged to another full address, payments would go to
 * the wrong place.
 */
function addressesOf(address: Addresses, privacyLevel: PrivacyLevel) {
  const pairs =
    privacyLevel === PrivacyLevel.fullPrivacy
      ? [[address.fullPrivacyShort, address.fullPrivacy]]
      : [
          [address.pseudonymCTShort, address.pseudonymCT],
          [address.pseudonymShort, address.pseudonym],
        ];
  const [shortAddress, kelvAddress] = pairs.find(([short, full]) => short && full) ?? [];
  if (!shortAddress || !kelvAddress) throw new MissingAddressError();
  return { shortAddress, kelvAddress, userID: shortAddress };
}

const keyAliases = (generated: GeneratedAccount) => ({
  privateKey: generated.spendKeyRootSeed,
  viewKey: generated.valueRootSeed,
  serialNumberKey: generated.serialNumberRootSeed,
  valueRootSeedNvt: generated.valueRootSeedNvt,
});

const legacyAddressFields = ({ pseudonymShort, pseudonym }: Addresses) => ({
  pseudonymShortAddressLegacy: pseudonymShort,
  pseudonymLongAddressLegacy: pseudonym,
});

type Chosen = { name: string; networkMode: NetworkMode; privacyLevel: PrivacyLevel };

export const dazAccount = (generated: GeneratedAccount, chosen: Chosen): DAZAccount => ({
  ...generated,
  ...chosen,
  ...addressesOf(generated.address, chosen.privacyLevel),
  ...keyAliases(generated),
  ...legacyAddressFields(generated.address),
});

/** Not every node returns the private key, but the account can't pay without it. */
export const legacyAccount = (
  { userID, account }: OnboardedAccount,
  { privateKey, ...chosen }: Omit<Chosen, "privacyLevel"> & { privateKey: string },
): LegacyAccount => {
  const nodeRecord = account as Partial<LegacyAccount>;
  return { ...nodeRecord, ...chosen, userID, privateKey: nodeRecord.privateKey || privateKey };
};

/** Replaces an account's plain pseudonym address with the one that can receive confidential tokens. */
export function upgradedAccount(account: DAZAccount, generated: GeneratedAccount): DAZAccount {
  const { pseudonymCTShort: shortAddress, pseudonymCT: kelvAddress } = generated.address;
  if (!shortAddress || !kelvAddress) throw new MissingAddressError();
  return {
    ...account,
    shortAddress,
    kelvAddress,
    userID: shortAddress,
    ...keyAliases(generated),
    ...legacyAddressFields(generated.address),
  };
}
