import type { MerchantPayRequest } from "@/user/useMiningPaymentStore";

/** What the payment carries so that the shop finds its order; an empty memo is none. */
export const memoOf = ({ memo, orderId }: Pick<MerchantPayRequest, "memo" | "orderId">): string =>
  memo || orderId;

/** What is paid with: "KELV", or a token by its symbol and identifier. */
type Asset = { tokenName: string; identifier?: string };

/** The parameters with which the review of a checkout order opens. */
export const reviewParamsOf = (request: MerchantPayRequest, { tokenName, identifier }: Asset) => ({
  to: request.to,
  amount: request.amount,
  memo: memoOf(request),
  tokenName,
  ...(identifier && { identifier }),
  merchantPayment: request,
});
export type ReviewParams = ReturnType<typeof reviewParamsOf>;
