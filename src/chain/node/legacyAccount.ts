// Calls for accounts that were made with older versions of the app.
import { parseResponse } from "@/base/validation/parseResponse";
import {
  count,
  nonEmptyText,
  flag,
  nullableListOf,
  mapped,
  number,
  looseRecord,
  record,
  subUnits,
  text,
  time,
  strictListOf,
  type Infer,
} from "@/base/validation/schemas";
import type { NetworkMode } from "@/base/config/networkModes";
import { legacyNodeClient } from "./legacyNodeClient";
import { baseAPIBody, KELV_METHODS, type KelvMethod } from "./methods";

async function call(
  method: KelvMethod,
  params: object,
  networkMode?: NetworkMode,
): Promise<unknown> {
  const body = { ...baseAPIBody, method, params };
  const answer = await legacyNodeClient.post("/v1/single-account", body, { networkMode });
  return (answer as { result?: unknown } | undefined)?.result;
}

const onboardedAccountSchema = record({
  userID: nonEmptyText,
  /** Copied into the account's saved record. */
  account: looseRecord(
    { shortAddress: nonEmptyText, kelvAddress: nonEmptyText },
    { fingerprint: text },
  ),
});
export type OnboardedAccount = Infer<typeof onboardedAccountSchema>;

type ImportParams = { appID: string; privateKey: string; storePrivateKey: false };

/** Tells the node about the account, but doesn't let it store the key. */
export const importViewOnlyAccount = async (
  params: ImportParams,
  networkMode?: NetworkMode,
): Promise<OnboardedAccount> =>
  parseResponse(
    onboardedAccountSchema,
    await call(KELV_METHODS.kelvsn_userOnboarding, params, networkMode),
  );

const generatedAccountSchema = record({
  sequenceNumber: count,
  account: looseRecord({ kelvAddress: nonEmptyText, privateKey: nonEmptyText }),
});
type GeneratedLegacyAccount = Infer<typeof generatedAccountSchema>;

/** The first five accounts of a recovery phrase. */
export const accountGenerateFromMnemonic = async (
  mnemonic: string | readonly string[],
  networkMode?: NetworkMode,
): Promise<GeneratedLegacyAccount[]> =>
  parseResponse(
    strictListOf(generatedAccountSchema),
    await call(
      KELV_METHODS.kelvsn_accountGenerateFromMnemonic,
      { mnemonic, sequenceNumbers: [0, 1, 2, 3, 4], verbose: true },
      networkMode,
    ),
  );

const userStatusSchema = record(
  {},
  {
    isFullySynced: flag,
    syncedBlockHeight: count,
    totalBalance: subUnits,
    txMaxSpendable: subUnits,
    totalTransactions: count,
  },
);
type LegacyUserStatus = Infer<typeof userStatusSchema>;

export type UserStatusParams = { appID: string; userID: string; requestSignature: string };

export const getUserStatus = async (
  params: UserStatusParams,
  networkMode?: NetworkMode,
): Promise<LegacyUserStatus> =>
  parseResponse(userStatusSchema, await call(KELV_METHODS.kelvsn_userStatus, params, networkMode));

const accountStatusSchema = record({}, { registeredAt: time });
type LegacyAccountStatus = Infer<typeof accountStatusSchema>;

export type AccountStatusParams = { fingerprint: string; requestSignature: string };

export const getAccountStatus = async (
  params: AccountStatusParams,
  networkMode?: NetworkMode,
): Promise<LegacyAccountStatus> =>
  parseResponse(
    accountStatusSchema,
    await call(KELV_METHODS.kelvsn_accountStatus, params, networkMode),
  );

type TransferParams = {
  requestSignature: string;
  appID: string;
  userID: string;
  recipient: string;
  recipientType: "short-address";
  /** In sub-units. */
  amount: string;
  fee: string;
  privateKey: string;
  /** Hex-encoded. */
  memo?: string;
};

const transferSchema = record({}, { txHash: text, timestamp: time });
type LegacyTransfer = Infer<typeof transferSchema>;

/**
 * Each call can make another payment, so neither this code nor its callers may retry it. If `txHash` is missing, the
 * payment may or may not have been made.
 */
export async function transferToSingleRecipient(
  params: TransferParams,
  networkMode?: NetworkMode,
): Promise<LegacyTransfer> {
  const answer = await call(KELV_METHODS.kelvsn_userTransferToSingleRecipient, params, networkMode);
  return transferSchema(answer) ?? {};
}

export type LegacyHistoryParams = {
  appID: string;
  userID: string;
  requestSignature: string;
  pivotBlockHeight: number;
  countThreshold: number;
  transactionType: string;
  accountName: string;
};

const rowSchema = mapped(
  record({
    tx: record(
      { txid: nonEmptyText },
      { fee: subUnits, type: text, blockHeight: number, timestamp: time },
    ),
    txStat: record({}, { userSentAmount: subUnits, userReceivedAmount: subUnits }),
  }),
  ({ tx: { txid, type, ...tx }, txStat }) => ({ txId: txid, txType: type, ...tx, ...txStat }),
);

const historySchema = record({
  pivotBlockHeight: number,
  nextPivotBlockHeight: number,
  transactions: nullableListOf(rowSchema),
});
type LegacyHistoryPage = Infer<typeof historySchema>;

export const getTransactionHistory = async (
  params: LegacyHistoryParams,
  networkMode?: NetworkMode,
): Promise<LegacyHistoryPage> =>
  parseResponse(
    historySchema,
    await call(KELV_METHODS.kelvsn_userTransactionHistory, params, networkMode),
  );

/** One transaction of the account, as the node reports it. Not validated. */
export const getTransactionHistoryDetail = (
  params: object,
  networkMode?: NetworkMode,
): Promise<unknown> => call(KELV_METHODS.kelvsn_userTransactionView, params, networkMode);
