import type { SubUnits } from "@/base/amounts/kelv";
import type { TaskExecutionState } from "@/base/errors/taskExecutionState";
import type { AddressBookChainType } from "@/contacts/chains";
import type { NavTarget } from "@/ui/navigation/useOpenTarget";

/**
 * Where the user goes from the result:
 * - home: to a tab of the home screen, or a screen above it
 * - screen: back to one that lies below the summary. It tells the result itself, and no other page does.
 */
export type PaymentSentReturnTo =
  | { kind: "home"; screen: "wallet" | "card"; above?: NavTarget }
  | { kind: "screen"; route: NavTarget["route"] };

/** What the result screen tells of a payment. */
export type PaymentSentParams = {
  amountSend?: SubUnits;
  /** In place of `amountSend`, for whatever is not KELV. */
  displayAmount?: string;
  displaySymbol?: string;
  fromAddress?: string;
  toAddress?: string;
  timestamp?: number | string;
  txId?: string;
  gasFee?: SubUnits;
  /** With its unit, in place of `gasFee`. */
  displayGasFee?: string;
  networkMode: string;
  /** Where the recipient can be saved as a contact; without it the user is not asked. */
  recipientChainType?: AddressBookChainType;
  /** SUCCESS, or anything else while it is open whether the payment was made. */
  status: TaskExecutionState;
  returnTo: PaymentSentReturnTo;
};
