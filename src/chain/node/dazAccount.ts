// An account that is made today lives on the node: the node makes it from words, is told of it once
// ("boarding") and tells its balances.
import * as z from "zod/mini";
import type { PrivacyLevel } from "@/app/base/config/constants";
import type { NetworkMode } from "@/app/base/config/networkModes";
import { readAnswer } from "@/app/base/http/readAnswer";
import { amountOrNone, countOrNone, flag, textOrNone, timeOrNone } from "./answers";
import { KELV_METHODS } from "./methods";
import { callNode } from "./nodeClient";

const secret = z.string().check(z.minLength(1));

/** Without any one of these the money of the account could not be spent. Further members stay with it. */
const generatedAccount = z.looseObject({
  mnemonic: z.array(z.string()).check(z.minLength(1)),
  detectorRootKey: secret,
  spendKeyRootSeed: secret,
  serialNumberRootSeed: secret,
  valueRootSeed: secret,
  valueRootSeedNvt: textOrNone,
  publicRandRootSeed: textOrNone,
  address: z.looseObject({
    fullPrivacy: textOrNone,
    fullPrivacyShort: textOrNone,
    pseudonym: textOrNone,
    pseudonymShort: textOrNone,
    pseudonymCT: textOrNone,
    pseudonymCTShort: textOrNone,
  }),
});
export type GeneratedAccount = z.output<typeof generatedAccount>;

const accountStatus = z.object({
  isFullySynced: flag,
  syncedBlockHeight: countOrNone,
  totalBalance: amountOrNone,
  /** Usable now. */
  availableBalance: amountOrNone,
  /** Not usable yet: change that waits for its confirmations, say. */
  pendingBalance: amountOrNone,
  /** The most that one transaction can spend now. */
  txMaxSpendable: amountOrNone,
  totalNumOfUTXO: countOrNone,
  totalTransactions: countOrNone,
  registeredAt: timeOrNone,
});
export type AccountStatus = z.output<typeof accountStatus>;

/** What names an account to the node; the key shows its balances and history, but spends nothing. */
export type AccountParams = { detectorRootKey: string; privacyLevel: PrivacyLevel };

type GenerateParams = { includeFullPrivacyAddress: boolean; privacyLevel: PrivacyLevel };

export type BoardParams = AccountParams & {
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
  readAnswer(generatedAccount, await callNode(KELV_METHODS.kelvsnp_generate, params, networkMode));

export const ImportDAZAccount = async (
  params: GenerateParams & { mnemonic: string[] },
  networkMode?: NetworkMode,
): Promise<GeneratedAccount> =>
  readAnswer(
    generatedAccount,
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
  readAnswer(
    accountStatus,
    await callNode(KELV_METHODS.kelvsnp_status, { detectorRootKey, privacyLevel }, networkMode),
  );
