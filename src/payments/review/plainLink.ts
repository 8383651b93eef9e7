import {
  addressRegexOf,
  getNvtRecipientErrorKey,
  isAddressOfOtherNetwork,
} from "@/base/addresses/recipient";
import { isAddedNetwork, type NetworkMode } from "@/base/config/networkModes";
import type { PaymentDeepLinkRequest } from "@/contacts/scanning/paymentLink";
import type { TextKey } from "@/i18n/keys";
import { subUnitsOf } from "../paymentTransfer";

/** Holds more decimals than any coin has, for a token that is not known yet. */
const MAX_UNIT_SCALE = 10 ** 15;

/** A shop's order is paid on the network that it was made for. Orders by code know the built-in ones alone. */
export const isOrderForOtherNetwork = (
  { to, pcQrSession }: Pick<PaymentDeepLinkRequest, "to" | "pcQrSession">,
  networkMode: NetworkMode,
): boolean =>
  isAddressOfOtherNetwork(to, networkMode) || (!!pcQrSession && isAddedNetwork(networkMode));

type Payment = Pick<PaymentDeepLinkRequest, "to" | "amount">;

/** Nobody has looked at a plain link before the user does: why it can't be paid. */
export function plainLinkProblem(
  { to, amount }: Payment,
  networkMode: NetworkMode,
  /** Sub-units in one coin or token, once they are known. */
  { isToken, unitScale = MAX_UNIT_SCALE }: { isToken: boolean; unitScale?: number },
): TextKey | undefined {
  if (!subUnitsOf(amount, unitScale)) return "wallet:paymentSend.orderUnavailable";
  if (!addressRegexOf(networkMode).test(to)) return "wallet:send.invalidAddress";
  return isToken ? getNvtRecipientErrorKey(to) : undefined;
}
