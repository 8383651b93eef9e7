// What a transaction on the layer-2 chain is for, as it is kept with its signed bytes: plain data, no secret.
import type { KeyedText, TextKey } from "@/i18n/keys";
import { isSameSender, type KeptTransfer } from "@/otherassets/kept/keptTransfer";

/** Who writes. A flow keeps the account and the network with which it began. */
export type EarnAccount = {
  networkMode: string;
  address: string;
  /** "0x" and 64 hexadecimal digits. */
  privateKey: string;
};
export type EarnAddress = Pick<EarnAccount, "networkMode" | "address">;

/** What is written down when a transaction has succeeded, for its own address and network. */
export type StoreUpdate =
  | { kind: "bridgeDeposit" | "bridgeRefund"; orderId: string }
  /** `amount` in coins; `createdAt` in ms, when it was asked for. */
  | { kind: "bridgeOrder"; amount: string; norvaneAddress: string; createdAt: number }
  /** In base units. */
  | { kind: "wrapped" | "stakedWrapped"; amount: string }
  | { kind: "rewardClaim"; poolId: string }
  /** By the chain's name of the claim. */
  | { kind: "rewardPaid"; claimId: string };

/** What one press starts. */
export type EarnFlow = {
  /** With its token, pool, position or order, never with an amount. */
  name: string;
  success?: KeyedText;
  failure?: {
    key?: TextKey;
    /** The failure's own message shows, and the key's text where there is none. */
    tellsReason?: boolean;
  };
  /** Distance of its toasts from the lower edge. */
  bottomOffset?: number;
};

/** Its failure tells the reason, and `failure` where none is known. */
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
  /** With it the flow has succeeded. */
  isLast: boolean;
  /** In place of "Transaction reverted"; "{{hash}}" stands for the transaction. */
  reverted?: string;
  books?: StoreUpdate;
  /** In ms: from then on it is not to be sent any more. */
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

/** The steps of a flow, or of all, that have no outcome yet. */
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

/** Of an order at the bridge: what moves its deposit, either way. */
export const bridgeFlows = {
  deposit: (orderId: string) => `bridge deposit|${orderId}`,
  refund: (orderId: string) => `bridge refund|${orderId}`,
};
