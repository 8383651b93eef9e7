// A transfer before it's signed, as forms and summaries use it: what it costs, and why it would fail.
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsAsset } from "@/base/config/otherAssets";
import type { KeyedText } from "@/i18n/keys";
import type { EvmFeeQuote } from "../chains/evm/evmFees";
import type { TronAccountResource } from "../chains/tron/tronReads";
import type { SignedTransfer } from "../kept/keptTransfer";
import type { SigningTerms } from "../kept/runTransfer";

/** All amounts are in base units. */
export type PlannedTransfer = {
  networkMode: NetworkMode;
  asset: OtherAssetsAsset;
  /** The token's contract. Undefined for the network's native coin. */
  contract?: string;
  from: string;
  to: string;
  amount: bigint;
  /** EVM tokens: a relay contract that still needs its one-time approval. */
  spenderToApprove?: string;
  /** Tron: the sender's bandwidth and energy. Fetched if missing. */
  resources?: TronAccountResource;
  /** Tron: if the chain doesn't report a price, assume one instead of failing. */
  assumesPrices?: boolean;
};

export type TransferFee = {
  /** The expected fee, in the network's coin. */
  fee: bigint;
  /** How much of the balance must be kept for the fee. */
  reservedFee: bigint;
  /**
   * For the coins of EVM chains. "Max" keeps `reservedFee`, which is usually more than the fee, because gas prices
   * change. A transfer is rejected only if it leaves less than `minFee`.
   */
  minFee?: bigint;
  /** EVM: the approval's part of `fee`. */
  approvalFee?: bigint;
  /** Tokens on Tron: the two parts of `fee`. */
  energyFee?: bigint;
  bandwidthFee?: bigint;
  /** Bitcoin: satoshis per virtual byte. */
  feeRate?: number;
  /** EVM: the gas values for signing. */
  gas?: EvmFeeQuote & { estimatedGas: bigint };
  /** Why this transfer can't be sent. `fee` is then that of a simple transfer. */
  problem?: KeyedText & { isFeeTooHigh?: boolean };
};

export type TransferMaximum = {
  /** 0 if there's nothing left to send. */
  amount: bigint;
  /** What the user should know about this amount. */
  notes: readonly KeyedText[];
};

type TransferSigning = {
  privateKey: string;
  terms: SigningTerms;
  /** The fee as the user confirmed it. */
  shown: TransferFee;
  /** The sender's balance of the network's coin. */
  coinBalance: bigint;
  /** Called before signing, with the fee that the transfer will pay. */
  onFee: (fee: TransferFee) => void;
};

/** How one network plans and signs transfers of its coin and its tokens. */
export type TransferAdapter = {
  readFee(transfer: PlannedTransfer): Promise<TransferFee>;
  /** Checks a transfer of the network's coin once more before the summary opens. */
  assess?(transfer: PlannedTransfer): Promise<TransferFee>;
  /**
   * For networks where the fee depends on the amount. May reject with a `TransferBlockedError` if nothing can be sent.
   */
  readMaximum?(transfer: PlannedTransfer, balance: bigint): Promise<TransferMaximum>;
  sign(transfer: PlannedTransfer, signing: TransferSigning): Promise<SignedTransfer>;
};

/**
 * How long to wait for the new stage to render before signing, since signing many inputs can block the app for over a
 * second.
 */
export const STAGE_RENDER_MS = 50;

/** Nothing was signed, and `text` tells the user why. */
export class TransferBlockedError extends Error {
  override readonly name = "TransferBlockedError";

  constructor(readonly text: KeyedText) {
    super(text.key);
  }
}

/** The fee has risen since the user confirmed it, or was never shown. The user has to confirm the current one. */
export class FeeIncreasedError extends Error {
  override readonly name = "FeeIncreasedError";
}
