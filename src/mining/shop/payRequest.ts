import { fieldsOf } from "@/base/validation/fieldsOf";
import { record, text } from "@/base/validation/schemas";
import type { MerchantPayRequest } from "@/user/useMiningPaymentStore";

/** What the page sends. The wallet adds the rest of the request. */
type PagePayRequest = Omit<MerchantPayRequest, "merchantOrigin" | "networkMode" | "accountAddress">;

const payRequestSchema = record(
  { orderId: text, to: text, amount: text, tokenName: text, expiredTime: text, returnUrl: text },
  { identifier: text, memo: text },
);

/** Returns undefined if the message isn't a valid pay request. */
export function parsePayRequest(message: unknown): PagePayRequest | undefined {
  if (fieldsOf(message).type !== "PAY_REQUEST") return undefined;
  const request = payRequestSchema(message);
  return request && URL.canParse(request.returnUrl) ? { source: "webview", ...request } : undefined;
}
