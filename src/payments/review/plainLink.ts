import {
  addressRegexOf,
  getNvtRecipientErrorKey,
  isAddressOfOtherNetwork,
} from "@/base/addresses/recipient";
import { isAddedNetwork, type NetworkMode } from "@/base/config/networkModes";
import type { PaymentDeepLinkRequest } from "@/contacts/scanning/paymentLink";
import type { TextKey } from "@/i18n/keys";
import { subUnitsOf } from "../paymentTransfer";

/** Allows up to 15 decimals until it's known how many the token has. */
const MAX_UNIT_SCALE = 10 ** 15;

/** An order can only be paid on the network it was made for. QR orders exist only on the built-in networks. */
export const isOrderForOtherNetwork = (
  { to, pcQrSession }: Pick<PaymentDeepLinkRequest, "to" | "pcQrSession">,
  networkMode: NetworkMode,
): boolean =>
  isAddressOfOtherNetwork(to, networkMode) || (!!pcQrSession && isAddedNetwork(networkMode));

type Payment = Pick<PaymentDeepLinkRequest, "to" | "amount">;

/** Why a plain link can't be paid. No shop has checked it, so the wallet has to. */
export function plainLinkProblem(
  { to, amount }: Payment,
  networkMode: NetworkMode,
  /** Sub-units in one coin or token, once known. */
  { isToken, unitScale = MAX_UNIT_SCALE }: { isToken: boolean; unitScale?: number },
): TextKey | undefined {
  if (!subUnitsOf(amount, unitScale)) return "wallet:paymentSend.orderUnavailable";
  if (!addressRegexOf(networkMode).test(to)) return "wallet:send.invalidAddress";
  return isToken ? getNvtRecipientErrorKey(to) : undefined;
}
