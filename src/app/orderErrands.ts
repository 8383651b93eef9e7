import { errandOf, type OrderErrands } from "@/chain/payment/confirm/orderErrand";

/** Who answers for each kind of order when it is paid. */
export const ORDER_ERRANDS: OrderErrands = {
  merchant: errandOf(
    async () => (await import("@/payments/checkout/useMerchantErrand")).useMerchantErrand,
  ),
  pcQr: errandOf(async () => (await import("@/payments/pcQr/usePcQrErrand")).usePcQrErrand),
  bridge: errandOf(async () => (await import("@/earn/bridge/useBridgeErrand")).useBridgeErrand),
  cardFunding: errandOf(
    async () => (await import("@/card/funding/useFundingErrand")).useFundingErrand,
  ),
  buy: errandOf(
    async () => (await import("@/trade/buy/tovi/useToviOrderErrand")).useToviOrderErrand,
  ),
};
