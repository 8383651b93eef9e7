import { fieldsOf } from "@/base/validation/fieldsOf";
import { record, text } from "@/base/validation/schemas";
import type { MerchantPayRequest } from "@/user/useMiningPaymentStore";

/** What the page says; the rest of the request is the wallet's own. */
type PagePayRequest = Omit<MerchantPayRequest, "merchantOrigin" | "networkMode" | "accountAddress">;

const payRequestSchema = record(
  { orderId: text, to: text, amount: text, tokenName: text, expiredTime: text, returnUrl: text },
  { identifier: text, memo: text },
);

/** Undefined for whatever is none. */
export function parsePayRequest(message: unknown): PagePayRequest | undefined {
  if (fieldsOf(message).type !== "PAY_REQUEST") return undefined;
  const request = payRequestSchema(message);
  return request && URL.canParse(request.returnUrl) ? { source: "webview", ...request } : undefined;
}
