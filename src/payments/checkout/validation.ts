import { bn } from "@/base/amounts/decimal";
import { serviceNow } from "@/base/http/serviceClock";
import { parsePaymentDeepLink } from "@/contacts/scanning/paymentLink";
import type { MerchantPayRequest } from "@/user/useMiningPaymentStore";
import {
  amountMismatchError,
  isSameAmount,
  isSameTransfer,
  merchantAmountSubUnits,
  type PaymentTransfer,
} from "../paymentTransfer";
import { orderError } from "../orderError";
import { checkPayment, isInKelv, isSameOrigin, type MerchantPaymentCheck } from "./merchantCheck";
import { memoOf } from "./reviewParams";
import { assertMerchantContext, assertMerchantNotSubmitted } from "./recovery";

/** Throws if the order can't be paid or isn't the requested one. Returns the terms in the shop's payment link. */
function parseOrder(
  check: MerchantPaymentCheck & { askedFor: string },
  { orderId, merchantOrigin }: MerchantPayRequest,
) {
  const matchesRequest =
    check.success === true && check.paymentId === check.askedFor && check.orderId === orderId;
  if (!matchesRequest) throw orderError("changed");
  const { expiresAt, status, internalStatus = "pending", txid, deepLink } = check;
  const end = typeof expiresAt === "string" ? Date.parse(expiresAt) : NaN;
  if (!(end > serviceNow(merchantOrigin))) throw orderError("expired");
  if (status !== "pending" || internalStatus !== "pending" || txid) {
    throw orderError("alreadySubmitted");
  }
  const order = typeof deepLink === "string" ? parsePaymentDeepLink(deepLink) : null;
  if (!order) throw orderError("unavailable");
  return order;
}

/**
 * Fetches the order from the shop and compares it with the transfer and with the checkout page's request. Rejects with
 * a message for the user.
 */
export async function validateMerchantPayment(
  request: MerchantPayRequest,
  transfer: PaymentTransfer,
): Promise<void> {
  assertMerchantNotSubmitted(request);
  assertMerchantContext(request);
  if (![request.merchantOrigin, request.returnUrl].every((url) => URL.canParse(url))) {
    throw orderError("unavailable");
  }
  if (!isSameOrigin(request)) throw orderError("changed");
  const check = await checkPayment(request);
  assertMerchantContext(request);

  const { to, memo, tokenName = "KELV", identifier, amount } = parseOrder(check, request);
  const { unitScale } = transfer;
  const order = { recipient: to, memo, tokenName, identifier, unitScale };
  const asked = {
    recipient: request.to,
    memo: memoOf(request),
    tokenName: request.tokenName,
    identifier: request.identifier,
    unitScale,
  };
  if (!isSameTransfer(order, transfer) || !isSameTransfer(order, asked))
    throw orderError("changed");

  const due = merchantAmountSubUnits(amount, unitScale);
  const isPriced = isInKelv(request)
    ? typeof check.amountKelv === "number" && bn(check.amountKelv).eq(amount)
    : typeof check.amountRaw === "string" && isSameAmount(check.amountRaw, due);
  if (!isPriced) throw orderError("unavailable");
  const requested = merchantAmountSubUnits(request.amount, unitScale);
  if (!isSameAmount(transfer.amountSubUnit, due) || requested !== due) {
    const paid = bn(transfer.amountSubUnit).div(unitScale).toFixed();
    throw amountMismatchError(amount, paid, tokenName.toUpperCase());
  }
}
