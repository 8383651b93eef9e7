import { parseResponse } from "@/base/validation/parseResponse";
import {
  decimalText,
  nonEmptyText,
  nullableListOf,
  mapped,
  number,
  record,
  subUnits,
  text,
  time,
  type Infer,
} from "@/base/validation/schemas";
import type { NetworkMode } from "@/base/config/networkModes";
import type { AccountParams } from "./dazAccount";
import { KELV_METHODS } from "./methods";
import { callNode } from "./nodeClient";

/** What a transaction did with a user token. */
const tokenPartSchema = record(
  { identifier: nonEmptyText },
  {
    operation: text,
    sendAmount: subUnits,
    recvAmount: subUnits,
    name: text,
    symbol: text,
    baseUnitName: text,
    subUnitName: text,
    unitScale: decimalText,
    privacyType: text,
  },
);

const rowSchema = mapped(
  record(
    { txid: nonEmptyText },
    {
      sendAmount: subUnits,
      recvAmount: subUnits,
      /** Negative until the transaction is in a block. */
      blockHeight: number,
      txType: text,
      timestamp: time,
      nvt: tokenPartSchema,
    },
  ),
  ({ txid, sendAmount, recvAmount, ...others }) => ({
    txId: txid,
    userSentAmount: sendAmount,
    userReceivedAmount: recvAmount,
    ...others,
  }),
);
export type DAZHistoryRow = Infer<typeof rowSchema>;

const pageSchema = record({
  pivotBlockHeight: number,
  nextPivotBlockHeight: number,
  transactions: nullableListOf(rowSchema),
});
type DAZHistoryPage = Infer<typeof pageSchema>;

export type DAZHistoryParams = AccountParams & {
  countThreshold: number;
  direction: "backward";
  transactionType: "any";
  pivotBlockHeight: number;
};

/** Requests only the account's transactions in one user token. */
type NvtHistoryParams = AccountParams & {
  nvtIdentifier: string;
  limit: number;
  pivotBlockHeight: number;
};

export const getDAZTransactionHistory = async (
  params: DAZHistoryParams | NvtHistoryParams,
  networkMode?: NetworkMode,
): Promise<DAZHistoryPage> =>
  parseResponse(
    pageSchema,
    await callNode(KELV_METHODS.kelvsnp_transactionHistory, params, networkMode),
  );
