import type { SubUnits } from "@/base/amounts/kelv";
import type { TaskExecutionState } from "@/base/errors/taskExecutionState";
import type { AddressBookChainType } from "@/contacts/chains";
import type { NavTarget } from "@/ui/navigation/useOpenTarget";

/**
 * Where the user goes after the result:
 * - home: to a tab of the home screen, or to the screen `above` it
 * - screen: back to a screen that's still open below the summary. That screen shows the result itself, so the result
 *   page isn't opened.
 */
export type PaymentSentReturnTo =
  | { kind: "home"; screen: "wallet" | "card"; above?: NavTarget }
  | { kind: "screen"; route: NavTarget["route"] };

/** What the result page shows about a payment. */
export type PaymentSentParams = {
  amountSend?: SubUnits;
  /** Shown instead of `amountSend`, for example for tokens. */
  displayAmount?: string;
  displaySymbol?: string;
  fromAddress?: string;
  toAddress?: string;
  timestamp?: number | string;
  txId?: string;
  gasFee?: SubUnits;
  /** With its unit. Shown instead of `gasFee`. */
  displayGasFee?: string;
  networkMode: string;
  /** If set, the user can save the recipient as a contact on this chain. */
  recipientChainType?: AddressBookChainType;
  /** Anything but SUCCESS means that it isn't known yet whether the payment went through. */
  status: TaskExecutionState;
  returnTo: PaymentSentReturnTo;
};
