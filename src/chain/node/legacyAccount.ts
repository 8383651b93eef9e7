// Calls for accounts that were made with older versions of the app.
import * as z from "zod/mini";
import type { NetworkMode } from "@/app/base/config/networkModes";
import { readAnswer } from "@/app/base/http/readAnswer";
import { amountOrNone, countOrNone, flag, listOf, textOrNone, timeOrNone } from "./answers";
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

const filled = z.string().check(z.minLength(1));

const onboarded = z.object({
  userID: filled,
  /** Becomes the account's record. */
  account: z.looseObject({
    shortAddress: filled,
    kelvAddress: filled,
    fingerprint: textOrNone,
  }),
});
export type OnboardedAccount = z.output<typeof onboarded>;

type ImportParams = { appID: string; privateKey: string; storePrivateKey: false };

/** The node learns of the account; it must not keep the key. */
export const importViewOnlyAccount = async (
  params: ImportParams,
  networkMode?: NetworkMode,
): Promise<OnboardedAccount> =>
  readAnswer(onboarded, await call(KELV_METHODS.kelvsn_userOnboarding, params, networkMode));

const generated = z.array(
  z.object({
    sequenceNumber: z.number(),
    account: z.looseObject({ kelvAddress: filled, privateKey: filled }),
  }),
);
export type GeneratedLegacyAccount = z.output<typeof generated>[number];

/** The first five accounts of a recovery phrase. */
export const accountGenerateFromMnemonic = async (
  mnemonic: string | readonly string[],
  networkMode?: NetworkMode,
): Promise<GeneratedLegacyAccount[]> =>
  readAnswer(
    generated,
    await call(
      KELV_METHODS.kelvsn_accountGenerateFromMnemonic,
      { mnemonic, sequenceNumbers: [0, 1, 2, 3, 4], verbose: true },
      networkMode,
    ),
  );

const userStatus = z.object({
  isFullySynced: flag,
  syncedBlockHeight: countOrNone,
  totalBalance: amountOrNone,
  txMaxSpendable: amountOrNone,
  totalTransactions: countOrNone,
});
export type LegacyUserStatus = z.output<typeof userStatus>;

export type UserStatusParams = { appID: string; userID: string; requestSignature: string };

export const getUserStatus = async (
  params: UserStatusParams,
  networkMode?: NetworkMode,
): Promise<LegacyUserStatus> =>
  readAnswer(userStatus, await call(KELV_METHODS.kelvsn_userStatus, params, networkMode));

const accountStatus = z.object({ registeredAt: timeOrNone });

export type AccountStatusParams = { fingerprint: string; requestSignature: string };

export const getAccountStatus = async (
  params: AccountStatusParams,
  networkMode?: NetworkMode,
): Promise<z.output<typeof accountStatus>> =>
  readAnswer(accountStatus, await call(KELV_METHODS.kelvsn_accountStatus, params, networkMode));

export type TransferParams = {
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

const transfer = z.object({ txHash: textOrNone, timestamp: timeOrNone });
export type LegacyTransfer = z.output<typeof transfer>;

/** One call, one payment: nothing here or above may repeat it. Without `txHash` the outcome is open. */
export async function transferToSingleRecipient(
  params: TransferParams,
  networkMode?: NetworkMode,
): Promise<LegacyTransfer> {
  const answer = await call(KELV_METHODS.kelvsn_userTransferToSingleRecipient, params, networkMode);
  return readAnswer(transfer, { ...Object(answer) });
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

const row = z.pipe(
  z.object({
    tx: z.object({
      txid: filled,
      fee: amountOrNone,
      type: textOrNone,
      blockHeight: countOrNone,
      timestamp: timeOrNone,
    }),
    txStat: z.object({ userSentAmount: amountOrNone, userReceivedAmount: amountOrNone }),
  }),
  z.transform(({ tx: { txid, type, ...tx }, txStat }) => ({
    txId: txid,
    txType: type,
    ...tx,
    ...txStat,
  })),
);
export type LegacyHistoryRow = z.output<typeof row>;

const history = z.object({
  pivotBlockHeight: z.number(),
  nextPivotBlockHeight: z.number(),
  transactions: listOf(row),
});
export type LegacyHistoryPage = z.output<typeof history>;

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
