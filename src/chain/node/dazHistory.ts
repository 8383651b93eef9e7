import { readAnswer } from "@/base/answers/readAnswer";
import {
  decimalText,
  filledText,
  listOrNull,
  mapped,
  number,
  record,
  subUnits,
  text,
  time,
  type ReadBy,
} from "@/base/answers/readers";
import type { NetworkMode } from "@/base/config/networkModes";
import type { AccountParams } from "./dazAccount";
import { KELV_METHODS } from "./methods";
import { callNode } from "./nodeClient";

/** The part of a transaction that moved a user token. */
const tokenPart = record(
  { identifier: filledText },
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

const row = mapped(
  record(
    { txid: filledText },
    {
      sendAmount: subUnits,
      recvAmount: subUnits,
      /** Negative while the transaction is not in a block. */
      blockHeight: number,
      txType: text,
      timestamp: time,
      nvt: tokenPart,
    },
  ),
  ({ txid, sendAmount, recvAmount, ...others }) => ({
    txId: txid,
    userSentAmount: sendAmount,
    userReceivedAmount: recvAmount,
    ...others,
  }),
);
export type DAZHistoryRow = ReadBy<typeof row>;

const page = record({
  pivotBlockHeight: number,
  nextPivotBlockHeight: number,
  transactions: listOrNull(row),
});
type DAZHistoryPage = ReadBy<typeof page>;

export type DAZHistoryParams = AccountParams & {
  countThreshold: number;
  direction: "backward";
  transactionType: "any";
  pivotBlockHeight: number;
};

/** Asks for what the account did with one user token. */
type NvtHistoryParams = AccountParams & {
  nvtIdentifier: string;
  limit: number;
  pivotBlockHeight: number;
};

export const getDAZTransactionHistory = async (
  params: DAZHistoryParams | NvtHistoryParams,
  networkMode?: NetworkMode,
): Promise<DAZHistoryPage> =>
  readAnswer(page, await callNode(KELV_METHODS.kelvsnp_transactionHistory, params, networkMode));
