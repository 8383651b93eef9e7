import type { MessageText } from "@/otherassets/send/confirm/sendResult";

/** How one try to pay an order's deposit has ended. */
export type DepositResult =
  | { kind: "sent"; txHash?: string }
  /** The order's status tells the rest. */
  | { kind: "handedOver"; txHash?: string }
  /** It may be paid yet; the next try goes on with the same bytes or the same request. */
  | { kind: "open"; needsApproval?: boolean }
  /** Nothing was signed: the user has to agree to the present terms first. */
  | { kind: "changed" }
  | { kind: "failed"; title: MessageText; text?: MessageText; mayRetry: boolean }
  /** It was not begun, or its screen tells already how it stands. */
  | { kind: "none" };
