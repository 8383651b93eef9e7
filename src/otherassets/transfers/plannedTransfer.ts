// A transfer as a form or a summary has it, before anything is signed: what it costs, and what would make it fail.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsAsset } from "@/base/config/otherAssets";
import type { KeyedText } from "@/i18n/keys";
import type { EvmFeeQuote } from "../chains/evm/evmFees";
import type { TronAccountResource } from "../chains/tron/tronReads";
import type { SignedTransfer } from "../kept/keptTransfer";
import type { SigningTerms } from "../kept/runTransfer";

/** Amounts are base units throughout. */
export type PlannedTransfer = {
  networkMode: NetworkMode;
  asset: OtherAssetsAsset;
  /** Of a token. */
  contract?: string;
  from: string;
  to: string;
  amount: bigint;
  /** EVM tokens: this contract gets its one-time approval along the way. */
  spenderToApprove?: string;
  /** Tron: what the sender has left; read when it is missing. */
  resources?: TronAccountResource;
  /** Tron: a price that the chain doesn't tell counts as usual, in place of failing. */
  assumesPrices?: boolean;
};

export type TransferFee = {
  /** As expected, in the network's coin. */
  fee: bigint;
  /** What the balance has to hold for it. */
  reservedFee: bigint;
  /**
   * Where the price of gas moves, "Max" leaves more than is needed: a transfer of the coin is too much only when it
   * leaves less than this.
   */
  minFee?: bigint;
  /** EVM: the part for the approval. */
  approvalFee?: bigint;
  /** Tron's tokens: the two parts of it. */
  energyFee?: bigint;
  bandwidthFee?: bigint;
  /** Bitcoin: satoshis for each virtual byte. */
  feeRate?: number;
  /** EVM: what signing needs. */
  gas?: EvmFeeQuote & { estimatedGas: bigint };
  /** Why this transfer can't go out; the fee is then that of a plain one. */
  problem?: KeyedText & { isFeeTooHigh?: boolean };
};

export type TransferMaximum = {
  /** 0 when there is nothing left to send. */
  amount: bigint;
  /** What the user should know of it. */
  notes: readonly KeyedText[];
};

type TransferSigning = {
  privateKey: string;
  terms: SigningTerms;
  /** As the user has confirmed it. */
  shown: TransferFee;
  /** What the sender has of the network's coin. */
  coinBalance: bigint;
  /** Comes right before the signature, with the fee that it will pay. */
  onFee: (fee: TransferFee) => void;
};

/** What one network does for a transfer of its coin or of a token. */
export type TransferAdapter = {
  readFee(transfer: PlannedTransfer): Promise<TransferFee>;
  /** The last look before the summary, where a network can refuse more than a fee. */
  assess?(transfer: PlannedTransfer): Promise<TransferFee>;
  /** Where the fee depends on the amount. Fails with a `TransferBlockedError` when nothing can be sent. */
  readMaximum?(transfer: PlannedTransfer, balance: bigint): Promise<TransferMaximum>;
  sign(transfer: PlannedTransfer, signing: TransferSigning): Promise<SignedTransfer>;
};

/** Many inputs take a second or more to sign, in which nothing is drawn: the stage has to show before. */
export const STAGE_RENDER_MS = 50;

/** Nothing was signed; the user reads why. */
export class TransferBlockedError extends Error {
  override readonly name = "TransferBlockedError";

  constructor(readonly text: KeyedText) {
    super(text.key);
  }
}

/** The fee has gone up since the user confirmed: he confirms again. */
export class FeeIncreasedError extends Error {
  override readonly name = "FeeIncreasedError";
}
