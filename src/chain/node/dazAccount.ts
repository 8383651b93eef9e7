// Calls for DAZ accounts, the kind that's created today. The node generates an account's keys, has to be told about the
// account once ("boarding"), and then reports its balances.
import { getDAZAccountPrivacyLevel } from "@/base/addresses/addresses";
import { parseResponse } from "@/base/validation/parseResponse";
import {
  count,
  nonEmptyText,
  flag,
  looseRecord,
  record,
  subUnits,
  text,
  time,
  strictListOf,
  type Infer,
} from "@/base/validation/schemas";
import type { PrivacyLevel } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import type { DAZAccount } from "@/user/accounts/account";
import { KELV_METHODS } from "./methods";
import { callNode } from "./nodeClient";

/** If any of the required fields were missing, the account's money couldn't be spent. Unknown fields are kept. */
const generatedAccountSchema = looseRecord(
  {
    mnemonic: strictListOf(nonEmptyText, 1),
    detectorRootKey: nonEmptyText,
    spendKeyRootSeed: nonEmptyText,
    serialNumberRootSeed: nonEmptyText,
    valueRootSeed: nonEmptyText,
    address: looseRecord(
      {},
      {
        fullPrivacy: text,
        fullPrivacyShort: text,
        pseudonym: text,
        pseudonymShort: text,
        pseudonymCT: text,
        pseudonymCTShort: text,
      },
    ),
  },
  { valueRootSeedNvt: text, publicRandRootSeed: text },
);
export type GeneratedAccount = Infer<typeof generatedAccountSchema>;

const accountStatusSchema = record(
  {},
  {
    isFullySynced: flag,
    syncedBlockHeight: count,
    totalBalance: subUnits,
    /** Can be spent now. */
    availableBalance: subUnits,
    /** Can't be spent yet, for example because it's unconfirmed change. */
    pendingBalance: subUnits,
    /** The most that one transaction can spend now. */
    txMaxSpendable: subUnits,
    totalNumOfUTXO: count,
    totalTransactions: count,
    registeredAt: time,
  },
);
type AccountStatus = Infer<typeof accountStatusSchema>;

/** Identifies an account to the node. The key gives access to its balances and history, but can't spend anything. */
export type AccountParams = { detectorRootKey: string; privacyLevel: PrivacyLevel };

export const accountParams = (account: DAZAccount): AccountParams => ({
  detectorRootKey: account.detectorRootKey,
  privacyLevel: getDAZAccountPrivacyLevel(account),
});

type GenerateParams = { includeFullPrivacyAddress: boolean; privacyLevel: PrivacyLevel };

type BoardParams = AccountParams & {
  serialNumberRootSeed: string;
  valueRootSeed: string;
  valueRootSeedNvt?: string;
  /** True for an account that was just created, so the node doesn't have to search for past transactions. */
  isBrandNewAccount: boolean;
};

export const createDAZAccount = async (
  params: GenerateParams,
  networkMode?: NetworkMode,
): Promise<GeneratedAccount> =>
  parseResponse(
    generatedAccountSchema,
    await callNode(KELV_METHODS.kelvsnp_generate, params, networkMode),
  );

export const ImportDAZAccount = async (
  params: GenerateParams & { mnemonic: string[] },
  networkMode?: NetworkMode,
): Promise<GeneratedAccount> =>
  parseResponse(
    generatedAccountSchema,
    await callNode(KELV_METHODS.kelvsnp_generateFromMnemonic, params, networkMode),
  );

/** The response doesn't matter, only whether the call succeeds. */
export async function boardDAZAccount(
  params: BoardParams,
  networkMode?: NetworkMode,
): Promise<void> {
  await callNode(KELV_METHODS.kelvsnp_onBoarding, params, networkMode);
}

export const getDAZUserStatus = async (
  { detectorRootKey, privacyLevel }: AccountParams,
  networkMode?: NetworkMode,
): Promise<AccountStatus> =>
  parseResponse(
    accountStatusSchema,
    await callNode(KELV_METHODS.kelvsnp_status, { detectorRootKey, privacyLevel }, networkMode),
  );
