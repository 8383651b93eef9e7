// A payment that the wallet signs and broadcasts on another chain. It's kept on the device, so that sending it again
// can't pay twice.
import { normalizeAddressCase } from "@/base/addresses/evmAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import { BroadcastError } from "../chains/keptBroadcast";

/** The address that pays, and its network. */
export type TransferSender = {
  networkMode: NetworkMode;
  /** An `OtherAssetsNetwork`, or "vexa". */
  network: string;
  address: string;
};

/** What it takes to broadcast a signed transfer again, and to find it on its chain. */
export type SignedTransfer = {
  /** The transaction's hash, or its signature on Solana. */
  id: string;
  /** As broadcast. For Tron, a JSON string. */
  bytes: string;
  /** In the base units of the chain's coin. */
  fee: string;
  /** EVM only. */
  nonce?: number;
  /** Tron: when it expires, in ms. */
  expiration?: number;
  /** Solana only. */
  lastValidBlockHeight?: number;
  /** Solana: in lamports, at signing. */
  rentExemptMinimum?: string;
  /** Bitcoin and Zcash: the outputs that it spends, in order. */
  outpoints?: readonly string[];
  /** Zcash only. */
  expiryHeight?: number;
};

export type KeptTransfer = SignedTransfer & {
  sender: TransferSender;
  /** Identifies the payment among those of its sender. Another attempt at the same payment has the same key. */
  key: string;
  /**
   * The payment belongs to an order, whose feature removes the record. Other records are removed by the run that
   * reports the payment as sent.
   */
  isOrder: boolean;
  /** In ms. */
  signedAt: number;
  mayBeInFlight: boolean;
  /** A broadcast succeeded, or a check found the transaction. */
  isSent?: boolean;
  /** Never broadcast again, and no longer blocks other transfers. It may still go through. */
  isGivenUp?: boolean;
  /** The attempts that this one replaced, newest first. At most one attempt can go through. */
  earlier?: readonly { id: string; fee: string }[];
  /** Set by the feature that makes the payment. Must be plain data without secrets. */
  data?: unknown;
};

/** Where kept transfers are stored. A feature can have its own repository. */
export type TransferRepository = {
  /** Resolves to false if the store couldn't be read within `timeout` ms. */
  whenLoaded(timeout: number): Promise<boolean>;
  /** Returns the same array until something changes. */
  all(): readonly KeptTransfer[];
  /** Replaces the record with the same sender and key, if there is one. */
  put(transfer: KeptTransfer): void;
  remove(transfer: KeptTransfer): void;
  /** Resolves once the records are saved on the device. Rejects if they couldn't be written. */
  flush(): Promise<void>;
  subscribe(listener: () => void): () => void;
};

/**
 * Why a transfer can never go through, according to its chain. A node that rejects a transfer may give other reasons.
 */
type DeadReason = "nonceConflict" | "expired" | "inputsSpent";

export type Finding =
  /** Pending or in a block. `id` may be that of an earlier attempt. */
  | { state: "known"; id: string; isInBlock: boolean }
  | { state: "failedInBlock"; id: string }
  /** It can never go through. */
  | { state: "dead"; reason: DeadReason }
  /**
   * `isContested`: another transaction may have taken the nonce or an input, so nothing is broadcast until that's
   * certain.
   */
  | { state: "notFound"; isContested?: boolean }
  /** The check failed, which proves nothing. */
  | { state: "noAnswer" };

/** How one chain checks and broadcasts kept transfers. */
export type ChainBroadcaster = {
  checkStatus(transfer: KeptTransfer): Promise<Finding>;
  /** Resolves once the chain has the transfer, and rejects otherwise. A `BroadcastError` says why. */
  broadcast(transfer: KeptTransfer): Promise<void>;
  /** Transfers expire on this chain, so one with an unknown outcome is never replaced. */
  expires: boolean;
  /** A transfer with an unknown outcome blocks the sender's next one. */
  blocksNext: boolean;
  /** Whether a transfer no longer has to block others, even though nothing proves that it's dead. */
  isOverdue?(transfer: KeptTransfer): Promise<boolean>;
  /** How long a transfer that isn't found blocks others, in ms. After that, the next run gives it up. */
  givenUpAfter?: number;
};

/** For a transfer that has to wait, since an earlier one may still go through. */
export class PreviousTransferPendingError extends Error {
  override readonly name = "PreviousTransferPendingError";
  /** The message for the user. */
  readonly messageKey = "otherAssets:send.previousTransferPendingHint";

  constructor() {
    super("An earlier transfer from this sender is still pending");
  }
}

/** The device couldn't read or save the records, so nothing was sent. */
export class TransferNotSavedError extends Error {
  override readonly name = "TransferNotSavedError";
  readonly messageKey = "otherAssets:swap.nvtGas.errors.storage";

  constructor(cause?: unknown) {
    super("The transfer could not be saved", { cause });
  }
}

/** There's no kept transfer with this key, and the run can't sign a new one. */
export class NoKeptTransferError extends Error {
  override readonly name = "NoKeptTransferError";
}

export const unsettledSenderKey = ({ networkMode, network, address }: TransferSender): string =>
  [networkMode, network, normalizeAddressCase(address)].join("|");

export const isSameSender = (a: TransferSender, b: TransferSender): boolean =>
  unsettledSenderKey(a) === unsettledSenderKey(b);

/** All IDs that the payment may have on the chain, newest first. */
export const idsOf = ({ id, earlier = [] }: Pick<KeptTransfer, "id" | "earlier">): string[] => [
  id,
  ...earlier.map((one) => one.id),
];

export const feeOf = (transfer: KeptTransfer, id: string): string =>
  transfer.earlier?.find((one) => one.id === id)?.fee ?? transfer.fee;

export const failureOf = (
  { sender }: KeptTransfer,
  reason: DeadReason | "failedInBlock",
): BroadcastError => new BroadcastError(sender.network, reason, true);
