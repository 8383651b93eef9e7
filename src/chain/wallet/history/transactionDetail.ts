import {
  computeTransactionStatus,
  TRANSACTION_TYPE,
  type TransactionStatus,
} from "@/ui/history/transactionStatus";
import type { ChainTransaction } from "../../node/publicChain";
import { transactionTypeOf, type TokenPart } from "./historyRow";

/** What a history row knows about the transaction that it opens. */
export type TransactionDetailParams = {
  txsId: string;
  /** Negative until the transaction is mined. */
  blockHeight?: number;
  /** With its sign, in KELV or in the token. */
  amountDisplay: string;
  /** These two are in sub-units, and are ignored if `nvt` is set. */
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
  /** Undefined if neither the chain nor the mempool has the transaction. */
  record: ChainTransaction | undefined;
};

/** Combines what's known from the history row, the chain, and the mempool. */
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

/** Fingerprints of the addresses that the coins came from and went to. */
export const partiesOf = ({ input, output }: ChainTransaction) => ({
  inputFingerprints: input
    .flatMap(({ prevutoxring }) => prevutoxring.outpoints)
    .map(({ fingerprint }) => fingerprint)
    .filter(isText),
  outputFingerprints: output.map(({ fingerprint }) => fingerprint).filter(isText),
});
