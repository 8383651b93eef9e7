// Calls for accounts that were made with older versions of the app.
import { readAnswer } from "@/base/answers/readAnswer";
import {
  count,
  filledText,
  flag,
  listOrNull,
  mapped,
  number,
  looseRecord,
  record,
  subUnits,
  text,
  time,
  wholeListOf,
  type ReadBy,
} from "@/base/answers/readers";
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

const onboarded = record({
  userID: filledText,
  /** Becomes the account's record. */
  account: looseRecord(
    { shortAddress: filledText, kelvAddress: filledText },
    { fingerprint: text },
  ),
});
export type OnboardedAccount = ReadBy<typeof onboarded>;

type ImportParams = { appID: string; privateKey: string; storePrivateKey: false };

/** The node learns of the account; it must not keep the key. */
export const importViewOnlyAccount = async (
  params: ImportParams,
  networkMode?: NetworkMode,
): Promise<OnboardedAccount> =>
  readAnswer(onboarded, await call(KELV_METHODS.kelvsn_userOnboarding, params, networkMode));

const generated = record({
  sequenceNumber: count,
  account: looseRecord({ kelvAddress: filledText, privateKey: filledText }),
});
type GeneratedLegacyAccount = ReadBy<typeof generated>;

/** The first five accounts of a recovery phrase. */
export const accountGenerateFromMnemonic = async (
  mnemonic: string | readonly string[],
  networkMode?: NetworkMode,
): Promise<GeneratedLegacyAccount[]> =>
  readAnswer(
    wholeListOf(generated),
    await call(
      KELV_METHODS.kelvsn_accountGenerateFromMnemonic,
      { mnemonic, sequenceNumbers: [0, 1, 2, 3, 4], verbose: true },
      networkMode,
    ),
  );

const userStatus = record(
  {},
  {
    isFullySynced: flag,
    syncedBlockHeight: count,
    totalBalance: subUnits,
    txMaxSpendable: subUnits,
    totalTransactions: count,
  },
);
type LegacyUserStatus = ReadBy<typeof userStatus>;

export type UserStatusParams = { appID: string; userID: string; requestSignature: string };

export const getUserStatus = async (
  params: UserStatusParams,
  networkMode?: NetworkMode,
): Promise<LegacyUserStatus> =>
  readAnswer(userStatus, await call(KELV_METHODS.kelvsn_userStatus, params, networkMode));

const accountStatus = record({}, { registeredAt: time });
type LegacyAccountStatus = ReadBy<typeof accountStatus>;

export type AccountStatusParams = { fingerprint: string; requestSignature: string };

export const getAccountStatus = async (
  params: AccountStatusParams,
  networkMode?: NetworkMode,
): Promise<LegacyAccountStatus> =>
  readAnswer(accountStatus, await call(KELV_METHODS.kelvsn_accountStatus, params, networkMode));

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
  /** The bytes in hex. */
  memo?: string;
};

const transfer = record({}, { txHash: text, timestamp: time });
type LegacyTransfer = ReadBy<typeof transfer>;

/** One call, one payment: nothing here or above may repeat it. Without `txHash` the outcome is open. */
export async function transferToSingleRecipient(
  params: TransferParams,
  networkMode?: NetworkMode,
): Promise<LegacyTransfer> {
  const answer = await call(KELV_METHODS.kelvsn_userTransferToSingleRecipient, params, networkMode);
  return transfer(answer) ?? {};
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

const row = mapped(
  record({
    tx: record(
      { txid: filledText },
      { fee: subUnits, type: text, blockHeight: number, timestamp: time },
    ),
    txStat: record({}, { userSentAmount: subUnits, userReceivedAmount: subUnits }),
  }),
  ({ tx: { txid, type, ...tx }, txStat }) => ({ txId: txid, txType: type, ...tx, ...txStat }),
);

const history = record({
  pivotBlockHeight: number,
  nextPivotBlockHeight: number,
  transactions: listOrNull(row),
});
type LegacyHistoryPage = ReadBy<typeof history>;

export const getTransactionHistory = async (
  params: LegacyHistoryParams,
  networkMode?: NetworkMode,
): Promise<LegacyHistoryPage> =>
  readAnswer(history, await call(KELV_METHODS.kelvsn_userTransactionHistory, params, networkMode));

/** The node's own view of one transaction of the account, unchecked. */
export const getTransactionHistoryDetail = (
  params: object,
  networkMode?: NetworkMode,
): Promise<unknown> => call(KELV_METHODS.kelvsn_userTransactionView, params, networkMode);
