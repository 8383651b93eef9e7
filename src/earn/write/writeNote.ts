// What a transaction on the layer-2 chain is for. Saved with the signed transaction, so it must be plain data without
// secrets.
import type { KeyedText, TextKey } from "@/i18n/keys";
import { isSameSender, type KeptTransfer } from "@/otherassets/kept/keptTransfer";

/** The account that signs. A flow keeps the account and network that it started with. */
export type EarnAccount = {
  networkMode: string;
  address: string;
  /** "0x" and 64 hex digits. */
  privateKey: string;
};
export type EarnAddress = Pick<EarnAccount, "networkMode" | "address">;

/** What to change in the wallet's stores once a transaction has succeeded, for the address and network that sent it. */
export type StoreUpdate =
  | { kind: "bridgeDeposit" | "bridgeRefund"; orderId: string }
  /** `amount` in coins. `createdAt`: when the user placed the order, in ms. */
  | { kind: "bridgeOrder"; amount: string; norvaneAddress: string; createdAt: number }
  /** `amount` in base units. */
  | { kind: "wrapped" | "stakedWrapped"; amount: string }
  | { kind: "rewardClaim"; poolId: string }
  /** `claimId`: the claim's ID on the chain. */
  | { kind: "rewardPaid"; claimId: string };

/** What one press starts: one or more transactions, and the messages that report the result. */
export type EarnFlow = {
  /**
   * Names the token, pool, position, or order, if there's a choice, but never the amount, since a second press must be
   * blocked even if the amount differs.
   */
  name: string;
  success?: KeyedText;
  failure?: {
    key?: TextKey;
    /** Shows the error's own message, or the text of `key` if the message is empty. */
    tellsReason?: boolean;
  };
  /** The distance of its toasts from the bottom edge. */
  bottomOffset?: number;
};

/** A flow whose toast shows why it failed, or the text of `failure` if the reason is unknown. */
export const earnFlow = (
  name: string,
  success: TextKey | undefined,
  failure: TextKey,
): EarnFlow => ({
  name,
  success: success && { key: success },
  failure: { key: failure, tellsReason: true },
});

export type WriteNote = {
  purpose: "earn";
  flow: EarnFlow;
  /** The flow is complete once this transaction succeeds. */
  isLast: boolean;
  /** Replaces "Transaction reverted". "{{hash}}" stands for the transaction's hash. */
  reverted?: string;
  books?: StoreUpdate;
  /** From this time on, the transaction must not be sent. In ms. */
  endsAt?: number;
};

export const noteOf = ({ data }: KeptTransfer): WriteNote | undefined => {
  const note = data as WriteNote | undefined;
  return note?.purpose === "earn" ? note : undefined;
};

export const senderOf = ({ networkMode, address }: EarnAddress) => ({
  networkMode,
  network: "vexa",
  address,
});

/** The steps of one flow, or of all flows, that have no outcome yet. */
export const unsettledSteps = (
  kept: readonly KeptTransfer[],
  account: EarnAddress,
  flow?: string,
): KeptTransfer[] =>
  kept.filter((one) => {
    const note = noteOf(one);
    const isMatch = note !== undefined && (flow === undefined || note.flow.name === flow);
    return isMatch && isSameSender(one.sender, senderOf(account));
  });

/** Names of the flows that pay a bridge order's deposit or refund it. */
export const bridgeFlows = {
  deposit: (orderId: string) => `bridge deposit|${orderId}`,
  refund: (orderId: string) => `bridge refund|${orderId}`,
};
