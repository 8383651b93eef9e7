import {
  computeTransactionStatus,
  TRANSACTION_TYPE,
  type TransactionStatus,
} from "@/ui/history/transactionStatus";
import type { ChainTransaction } from "../../node/publicChain";
import { transactionTypeOf, type TokenPart } from "./historyRow";

/** What a history row knows of the transaction that it opens. */
export type TransactionDetailParams = {
  txsId: string;
  /** Negative while the transaction is not in a block. */
  blockHeight?: number;
  /** With its sign, in KELV or in the token. */
  amountDisplay: string;
  /** In sub-units; they count only without a token part. */
  sentAmount?: string;
  receivedAmount?: string;
  nvt: TokenPart | null;
};

export const NO_BLOCK = -1;

const isInBlock = (height: number | undefined): height is number => !!height && height > 0;

export type TransactionFacts = {
  status: TransactionStatus;
  blockHeight: number;
  isCoinbase: boolean;
  /** Missing while nobody knows the transaction. */
  record: ChainTransaction | undefined;
};

/** Brings together what the row knew, what the chain says, and what waits for a block. */
export function factsOf(
  { blockHeight, sentAmount: sent, receivedAmount: received, nvt }: TransactionDetailParams,
  onChain: ChainTransaction | undefined,
  waiting: ChainTransaction | undefined,
): TransactionFacts {
  const record = isInBlock(onChain?.blockHeight) ? onChain : (waiting ?? onChain);
  const height = [onChain?.blockHeight, blockHeight].find(isInBlock) ?? NO_BLOCK;
  const isCoinbase = record?.type === "coinbase";
  const type = transactionTypeOf(nvt, { isCoinbase, sent, received });
  const { status } = computeTransactionStatus({
    txBlockHeight: height,
    isReceive: type !== TRANSACTION_TYPE.SEND,
    isCoinbase,
  });
  return { status, blockHeight: height, isCoinbase, record };
}

const isText = (text: string | undefined): text is string => text !== undefined;

/** Whose coins went in, and to whom they went. */
export const partiesOf = ({ input, output }: ChainTransaction) => ({
  inputFingerprints: input
    .flatMap(({ prevutoxring }) => prevutoxring.outpoints)
    .map(({ fingerprint }) => fingerprint)
    .filter(isText),
  outputFingerprints: output.map(({ fingerprint }) => fingerprint).filter(isText),
});
