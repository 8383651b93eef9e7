import type { MessageText } from "@/otherassets/send/confirm/sendResult";

/** How one attempt to pay an order's deposit ended. */
export type DepositResult =
  | { kind: "sent"; txHash?: string }
  /** The order's status screen takes over from here. */
  | { kind: "handedOver"; txHash?: string }
  /** The deposit may still go through. The next attempt continues it instead of paying again. */
  | { kind: "unknown"; needsApproval?: boolean }
  /** Nothing was signed, because the user has to agree to the current terms first. */
  | { kind: "changed" }
  | { kind: "failed"; title: MessageText; text?: MessageText; mayRetry: boolean }
  /** The payment wasn't started, or its screen already shows the result. */
  | { kind: "none" };
