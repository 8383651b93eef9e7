// What the shop reports about an order from its checkout page: whether it can be paid, and whether it has been.
import { fieldsOf } from "@/base/validation/fieldsOf";
import type { MerchantPayRequest } from "@/user/useMiningPaymentStore";
import { secureOriginOf } from "../checkoutUrl";
import { callMerchant } from "../merchantCall";
import { orderError } from "../orderError";

/** As received. None of the fields have been validated yet. */
export type MerchantPaymentCheck = Partial<
  Record<
    | "success"
    | "orderId"
    | "paymentId"
    | "status"
    | "internalStatus"
    | "txid"
    | "expiresAt"
    | "deepLink"
    | "amountRaw"
    | "amountKelv"
    | "settlementPending",
    unknown
  >
>;

export const isInKelv = ({ tokenName }: Pick<MerchantPayRequest, "tokenName">): boolean =>
  tokenName.toUpperCase() === "KELV";

/** Both URLs must belong to the same shop. */
export const isSameOrigin = ({
  merchantOrigin,
  returnUrl,
}: Pick<MerchantPayRequest, "merchantOrigin" | "returnUrl">): boolean =>
  secureOriginOf(merchantOrigin) !== undefined &&
  secureOriginOf(merchantOrigin) === secureOriginOf(returnUrl);

/** The shop's ID for this attempt to pay the order. */
export function paymentIdOf(request: MerchantPayRequest): string | undefined {
  if (!URL.canParse(request.returnUrl)) return undefined;
  const name = isInKelv(request) ? "kelv_payment_id" : "tovi_payment_id";
  const id = new URL(request.returnUrl).searchParams.get(name) ?? "";
  return /^[a-z0-9-]{1,128}$/i.test(id) ? id : undefined;
}

/** `txHash` tells the shop which transaction to look for. */
export async function checkPayment(
  request: MerchantPayRequest,
  { txHash, signal }: { txHash?: string; signal?: AbortSignal } = {},
): Promise<MerchantPaymentCheck & { paymentId?: unknown; askedFor: string }> {
  const paymentId = paymentIdOf(request);
  if (!paymentId) throw orderError("unavailable");
  const url = new URL(`/api/payment/check/${paymentId}`, request.merchantOrigin);
  if (!isInKelv(request)) url.searchParams.set("progress", "1");
  if (txHash) url.searchParams.set("nvt_tx", txHash);
  const headers = { "Cache-Control": "no-cache" };
  const { data } = await callMerchant(url.href, { headers, signal }).catch(() => {
    throw orderError("unavailable");
  });
  // Not JSON, for example the login page of a Wi-Fi.
  if (typeof data !== "object") throw orderError("unavailable");
  return { ...fieldsOf(data), askedFor: paymentId };
}
