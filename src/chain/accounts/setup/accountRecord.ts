// An account's record, made of what the node tells of it.
import { PrivacyLevel } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import type { DAZAccount, LegacyAccount } from "@/user/accounts/account";
import type { GeneratedAccount } from "../../node/dazAccount";
import type { OnboardedAccount } from "../../node/legacyAccount";

/** Without an address nobody could pay to the account, and the name service could not know it. */
class MissingAddressError extends Error {
  override readonly name = "MissingAddressError";
  constructor() {
    super("The node has given no address for this account");
  }
}

type Addresses = GeneratedAccount["address"];

/** One pair for record and registration: a short address that belongs to another full one leads money astray. */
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

/** Without its private key, which not every node repeats in its answer, the account could never pay. */
export const legacyAccount = (
  { userID, account }: OnboardedAccount,
  { privateKey, ...chosen }: Omit<Chosen, "privacyLevel"> & { privateKey: string },
): LegacyAccount => {
  const nodeRecord = account as Partial<LegacyAccount>;
  return { ...nodeRecord, ...chosen, userID, privateKey: nodeRecord.privateKey || privateKey };
};

/** An account that went by its plain pseudonym address gets the one that takes confidential tokens. */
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
