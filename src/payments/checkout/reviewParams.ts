import type { MerchantPayRequest } from "@/user/useMiningPaymentStore";

/** The memo by which the shop finds its order. It's the order's ID if the request has no memo, or an empty one. */
export const memoOf = ({ memo, orderId }: Pick<MerchantPayRequest, "memo" | "orderId">): string =>
  memo || orderId;

/** What the order is paid in: "KELV", or a token's symbol and identifier. */
type Asset = { tokenName: string; identifier?: string };

/** Parameters for opening the review of a checkout order. */
export const reviewParamsOf = (request: MerchantPayRequest, { tokenName, identifier }: Asset) => ({
  to: request.to,
  amount: request.amount,
  memo: memoOf(request),
  tokenName,
  ...(identifier && { identifier }),
  merchantPayment: request,
});
export type ReviewParams = ReturnType<typeof reviewParamsOf>;
