// An account that is made today lives on the node: the node makes it from words, is told of it once
// ("boarding") and tells its balances.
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

/** Without any one of these the money of the account could not be spent. Further members stay with it. */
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
    /** Usable now. */
    availableBalance: subUnits,
    /** Not usable yet: change that waits for its confirmations, say. */
    pendingBalance: subUnits,
    /** The most that one transaction can spend now. */
    txMaxSpendable: subUnits,
    totalNumOfUTXO: count,
    totalTransactions: count,
    registeredAt: time,
  },
);
type AccountStatus = Infer<typeof accountStatusSchema>;

/** What names an account to the node; the key shows its balances and history, but spends nothing. */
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
  /** True for an account made just now: the node need not look for its past. */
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

/** Succeeds or fails; the answer says nothing. */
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
