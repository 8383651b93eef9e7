import type { PaymentBook } from "@/user/accounts/paymentBooks";

/** Only an account's upgrade needs them all: the start does without. */
export const fetchPaymentBooks = async (): Promise<readonly PaymentBook[]> => [
  (await import("@/chain/payment/usePlainPaymentStore")).plainPaymentBook,
  (await import("@/payments/checkout/recovery")).merchantPaymentBook,
  (await import("@/swap/payment/useSwapNvtPaymentStore")).swapNvtPaymentBook,
  (await import("@/trade/buy/tovi/useToviBuyPaymentStore")).toviBuyPaymentBook,
];
