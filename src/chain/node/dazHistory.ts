import * as z from "zod/mini";
import type { NetworkMode } from "@/app/base/config/networkModes";
import { readAnswer } from "@/app/base/http/readAnswer";
import { amountOrNone, countOrNone, listOf, textOrNone, timeOrNone } from "./answers";
import type { AccountParams } from "./dazAccount";
import { KELV_METHODS } from "./methods";
import { callNode } from "./nodeClient";

/** The part of a transaction that moved a user token. */
const tokenPart = z.object({
  identifier: z.string(),
  operation: textOrNone,
  sendAmount: amountOrNone,
  recvAmount: amountOrNone,
  name: textOrNone,
  symbol: textOrNone,
  baseUnitName: textOrNone,
  subUnitName: textOrNone,
  unitScale: z.optional(z.union([z.number(), z.string()])),
  privacyType: textOrNone,
});

const row = z.pipe(
  z.object({
    txid: z.string().check(z.minLength(1)),
    sendAmount: amountOrNone,
    recvAmount: amountOrNone,
    /** Negative while the transaction is not in a block. */
    blockHeight: countOrNone,
    txType: textOrNone,
    timestamp: timeOrNone,
    nvt: z.nullish(tokenPart),
  }),
  z.transform(({ txid, sendAmount, recvAmount, nvt, ...others }) => ({
    txId: txid,
    userSentAmount: sendAmount,
    userReceivedAmount: recvAmount,
    nvt: nvt ?? undefined,
    ...others,
  })),
);
export type DAZHistoryRow = z.output<typeof row>;

const page = z.object({
  pivotBlockHeight: z.number(),
  nextPivotBlockHeight: z.number(),
  transactions: listOf(row),
});
export type DAZHistoryPage = z.output<typeof page>;

export type DAZHistoryParams = AccountParams & {
  countThreshold: number;
  direction: "backward";
  transactionType: "any";
  pivotBlockHeight: number;
};

export const getDAZTransactionHistory = async (
  params: DAZHistoryParams,
  networkMode?: NetworkMode,
): Promise<DAZHistoryPage> =>
  readAnswer(page, await callNode(KELV_METHODS.kelvsnp_transactionHistory, params, networkMode));
