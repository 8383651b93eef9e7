// A payment that the wallet signs and broadcasts on another chain, as it is kept until its outcome is known.
import { normalizeAddressCase } from "@/base/addresses/evmAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import { BroadcastError } from "../chains/keptBroadcast";

/** Whose coins pay, and where. */
export type TransferSender = {
  networkMode: NetworkMode;
  /** An `OtherAssetsNetwork`, or "vexa". */
  network: string;
  address: string;
};

/** What a chain needs to know again of a transfer that it was sent. */
export type SignedTransfer = {
  /** By which the chain will know it. */
  id: string;
  /** As they are broadcast; Tron's transaction as JSON text. */
  bytes: string;
  /** In the base units of the chain's coin. */
  fee: string;
  /** EVM. */
  nonce?: number;
  /** Tron: when it expires, in ms. */
  expiration?: number;
  /** Solana. */
  lastValidBlockHeight?: number;
  /** Solana: in lamports, at signing. */
  rentExemptMinimum?: string;
  /** Bitcoin and Zcash: the spent inputs, in their order. */
  outpoints?: readonly string[];
  /** Zcash. */
  expiryHeight?: number;
};

export type KeptTransfer = SignedTransfer & {
  sender: TransferSender;
  /** Names the payment among those of its sender. */
  key: string;
  /** An order's record stays until its owner releases it; any other goes when its payment is through. */
  isOrder: boolean;
  /** In ms. */
  signedAt: number;
  mayBeInFlight: boolean;
  /** A look or a broadcast has found it on the chain. */
  isSent?: boolean;
  /** Never broadcast again, and in nobody's way; it may still turn up. */
  isGivenUp?: boolean;
  /** Whose place it took. At most one of them all can be paid. */
  earlier?: readonly { id: string; fee: string }[];
  /** The owner's own: plain data, no secret. */
  data?: unknown;
};

/** Where records lie. A feature may have a store of its own. */
export type TransferRepository = {
  /** False when the store can't be read in time. */
  whenLoaded(timeout: number): Promise<boolean>;
  /** The same list until something changes. */
  all(): readonly KeptTransfer[];
  /** Takes the place of the record with its sender and key. */
  put(transfer: KeptTransfer): void;
  remove(transfer: KeptTransfer): void;
  /** Ends when the records are on the device; rejects when they could not be written. */
  flush(): Promise<void>;
  subscribe(listener: () => void): () => void;
};

/** Why bytes can never be paid any more, beside what a node's refusal says. */
type DeadReason = "nonceConflict" | "expired" | "inputsSpent";

export type Finding =
  /** Waiting, or in a block. `id` may be that of an earlier try. */
  | { state: "known"; id: string; isInBlock: boolean }
  | { state: "failedInBlock"; id: string }
  /** It can never be paid any more. */
  | { state: "dead"; reason: DeadReason }
  /** `isContested`: another transfer waits in its place, so that nothing goes out until a block decides. */
  | { state: "notFound"; isContested?: boolean }
  /** Proves nothing. */
  | { state: "noAnswer" };

/** What one chain does with kept transfers. */
export type ChainBroadcaster = {
  checkStatus(transfer: KeptTransfer): Promise<Finding>;
  /** Ends when the chain has it, and rejects in every other case; a `BroadcastError` tells more. */
  broadcast(transfer: KeptTransfer): Promise<void>;
  /** Open bytes die by themselves, so that none are ever given up for others. */
  expires: boolean;
  /** A transfer that is open holds up the sender's next one. */
  holdsUp: boolean;
  /** Whether an open one is in nobody's way any more, though nothing proves it dead. */
  isOverdue?(transfer: KeptTransfer): Promise<boolean>;
  /** After this time in ms one that is not found is given up by the run that it would hold up. */
  givenUpAfter?: number;
};

/** For a transfer that must not go out beside one that is still open. */
export class PreviousTransferPendingError extends Error {
  override readonly name = "PreviousTransferPendingError";
  /** What the user reads. */
  readonly messageKey = "otherAssets:send.previousTransferPendingHint";

  constructor(readonly by: KeptTransfer) {
    super("An earlier transfer of this sender is still open");
  }
}

/** The device could not keep the record, so that nothing was sent. */
export class TransferNotSavedError extends Error {
  override readonly name = "TransferNotSavedError";
  readonly messageKey = "otherAssets:swap.nvtGas.errors.storage";

  constructor(cause?: unknown) {
    super("The transfer could not be saved", { cause });
  }
}

/** Nothing is kept under this key, and nobody signs. */
export class NoKeptTransferError extends Error {
  override readonly name = "NoKeptTransferError";
}

export const unsettledSenderKey = ({ networkMode, network, address }: TransferSender): string =>
  [networkMode, network, normalizeAddressCase(address)].join("|");

export const isSameSender = (a: TransferSender, b: TransferSender): boolean =>
  unsettledSenderKey(a) === unsettledSenderKey(b);

/** All ids by which the chain may know the payment, the newest first. */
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
